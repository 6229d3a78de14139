/** Confetti, snow and the like over the picture. Each particle's way is worked out from its number and the time alone. */
import type { ParticleSettings, Surface } from '../../core';

/**
 * These fill whatever a layer's settings leave out. The three shares are turned into real ranges
 * in drawParticles: 0.5 gives 105 particles, a size factor of 1.2 and a speed factor of 1.15.
 */
export const defaultParticles = (type = 'confetti'): ParticleSettings => ({
  type,
  amount: 0.5,
  size: 0.5,
  speed: 0.5,
  color: '',
});

/** One particle as it is drawn. */
interface Particle {
  pen: Surface;
  width: number;
  height: number;
  /** The shorter side. */
  side: number;
  /** Seconds since the layer began. */
  t: number;
  /**
   * Counted from 0. The kinds also add it to the angle of a sine, so that neighbours don't sway or
   * flicker in step.
   */
  i: number;
  /** Four numbers of its own, 0 to 1. */
  h: number;
  /**
   * Mostly h places a particle across the picture and p down it, m varies its speed and g its
   * size.
   */
  p: number;
  m: number;
  g: number;
  /** Factors of size and speed. */
  big: number;
  fast: number;
  /**
   * Already set as the fill; passed on for kinds that build a gradient or a shadow from it.
   */
  colour: string;
  /**
   * Already set as the alpha of the pen. A kind that sets its own alpha has to multiply this in,
   * or the layer's opacity is lost.
   */
  opacity: number;
}

interface ParticleKind {
  readonly label: string;
  readonly colours?: readonly string[];
  /** How many of the particles there are, as a share. */
  readonly share?: number;
  /**
   * Runs between a save and a restore, so it may move, turn or blend without undoing it.
   */
  draw(particle: Particle): void;
}

/**
 * The digits behind the point of a large sine: the same x gives the same number, at least 0 and
 * below 1. Thanks to floor this holds for negative values too: -3.2 gives 0.8.
 */
function hash01(x: number): number {
  const value = Math.sin(127.1 * x + 311.7) * 43758.5453;
  return value - Math.floor(value);
}

function disc(pen: Surface, x: number, y: number, radius: number): void {
  pen.beginPath();
  pen.arc(x, y, Math.max(0, radius), 0, 2 * Math.PI);
  pen.fill();
}

/** From below the picture upwards, again and again. */
const rising = (way: number) => 1.05 - (way % 1.15);

/**
 * Gives back the brightness it drew with, so that sparkles can lay a halo of the same strength
 * around the star.
 */
function twinkle({ pen, width, height, side, t, i, h, p, m, g, big, fast, opacity }: Particle): number {
  const light = Math.max(0, Math.sin(t * fast * (2 + 4 * m) + 1.7 * i));
  const radius = 0.012 * side * big * (0.5 + g) * light;
  // Too small to be seen. The 0 makes sparkles leave out its halo as well.
  if (radius < 0.5) return 0;
  pen.globalAlpha = opacity * light;
  pen.beginPath();
  // Eight points, 45 degrees apart, alternately far out and near the middle, make a star with four
  // tips. The first lineTo starts the path and the fill closes it.
  for (let j = 0; j < 8; j++) {
    const reach = j % 2 === 0 ? radius : 0.22 * radius;
    const angle = (j * Math.PI) / 4;
    pen.lineTo(h * width + Math.cos(angle) * reach, p * height + Math.sin(angle) * reach);
  }
  pen.fill();
  return light;
}

/**
 * The keys are the types that settings name. The dialog offers the kinds in this order.
 */
export const PARTICLE_KINDS: Readonly<Record<string, ParticleKind>> = {
  confetti: {
    label: 'Confetti',
    colours: ['#ff4d6d', '#ffd23f', '#3ddc97', '#4cc9f0', '#b388ff', '#ff9f1c'],
    draw({ pen, width, height, side, t, i, h, p, m, g, big, fast }) {
      // Wraps from just below the picture to just above it. With p 0.5, m 0.6 and fast 1 it falls
      // 0.3 a second: after 3 seconds 1.4 wraps to 0.3, and y is 0.25.
      const y = ((p + t * fast * (0.15 + 0.25 * m)) % 1.1) - 0.05;
      const k = 0.012 * side * big * (0.6 + g);
      // Moved first, so that the turn and the squeeze happen around the middle of the piece. The
      // squeeze makes flat paper seem to tumble.
      pen.translate((h + 0.02 * Math.sin(2 * t + i)) * width, y * height);
      pen.rotate(t * (2 + 4 * m) + i);
      pen.scale(1, Math.abs(Math.cos(3 * t + i)));
      pen.fillRect(-k, -k / 2, 2 * k, k);
    },
  },
  snow: {
    label: 'Snow',
    draw({ pen, width, height, side, t, i, h, p, m, g, big, fast, opacity }) {
      const y = ((p + t * fast * (0.05 + 0.08 * m)) % 1.05) - 0.02;
      // The added 1 keeps the remainder from going negative: -0.01 comes back as 0.99, at the
      // other edge.
      const x = (h + 0.015 * Math.sin(0.8 * t + i) + 1) % 1;
      pen.globalAlpha = opacity * (0.5 + 0.5 * m);
      disc(pen, x * width, y * height, 0.004 * side * big * (0.5 + 1.5 * g));
    },
  },
  rain: {
    label: 'Rain',
    draw({ pen, width, height, side, t, h, p, m, g, big, fast }) {
      const y = ((p + t * fast * (0.9 + m)) % 1.1) - 0.05;
      const x = ((h + 0.08 * y + 1) % 1) * width;
      const k = 0.04 * height * big * (0.6 + g);
      pen.strokeStyle = 'rgba(200,220,255,0.55)';
      pen.lineWidth = Math.max(1, 0.0015 * side * big);
      pen.beginPath();
      pen.moveTo(x, y * height);
      pen.lineTo(x + 0.08 * k, y * height + k);
      pen.stroke();
    },
  },
  sparkles: {
    label: 'Sparkles',
    draw(particle) {
      const light = twinkle(particle);
      const { pen, width, height, side, h, p, g, big, opacity } = particle;
      if (light === 0) return;
      pen.globalAlpha = 0.35 * opacity * light;
      // The radius repeats the one in twinkle, times 1.6; change both together.
      disc(pen, h * width, p * height, 1.6 * 0.012 * side * big * (0.5 + g) * light);
    },
  },
  hearts: {
    label: 'Floating hearts',
    colours: ['#ff4d6d', '#ff8fab', '#ffb3c6'],
    draw({ pen, width, height, side, t, i, h, p, m, g, big, fast, opacity }) {
      const y = rising(p + t * fast * (0.06 + 0.08 * m));
      // The outline below is 10 units wide, hence the division. With side 1000, big 1.2 and g 0.4
      // the heart is 24 pixels wide.
      const k = (0.02 * side * big * (0.6 + g)) / 10;
      // Fades in from nothing at 1.05, so that its return to the bottom isn't seen; it has its
      // full strength from about 0.72 upwards.
      pen.globalAlpha = 0.9 * opacity * Math.min(1, 3 * (1.05 - y));
      pen.translate((h + 0.03 * Math.sin(1.5 * t + i)) * width, y * height);
      pen.scale(k, k);
      pen.beginPath();
      pen.moveTo(0, 3);
      pen.bezierCurveTo(0, 0, -5, 0, -5, 3);
      pen.bezierCurveTo(-5, 6, 0, 8, 0, 10);
      pen.bezierCurveTo(0, 8, 5, 6, 5, 3);
      pen.bezierCurveTo(5, 0, 0, 0, 0, 3);
      pen.fill();
    },
  },
  bubbles: {
    label: 'Bubbles',
    draw({ pen, width, height, side, t, i, h, p, m, g, big, fast }) {
      const y = rising(p + t * fast * (0.05 + 0.07 * m)) * height;
      const x = (h + 0.02 * Math.sin(t + i)) * width;
      const radius = 0.02 * side * big * (0.4 + g);
      pen.strokeStyle = 'rgba(255,255,255,0.6)';
      pen.lineWidth = Math.max(1, 0.08 * radius);
      pen.beginPath();
      pen.arc(x, y, radius, 0, 2 * Math.PI);
      pen.stroke();
      pen.fillStyle = 'rgba(255,255,255,0.25)';
      disc(pen, x - 0.35 * radius, y - 0.35 * radius, 0.25 * radius);
    },
  },
  bokeh: {
    label: 'Bokeh lights',
    colours: ['#ffd8a8', '#a5d8ff', '#ffc9e9', '#fff3bf'],
    share: 0.35,
    draw({ pen, width, height, side, t, i, h, p, g, big, fast, colour, opacity }) {
      const x = (h + 0.04 * Math.sin(0.15 * t * fast + i)) * width;
      const y = (p + 0.04 * Math.cos(0.12 * t * fast + i)) * height;
      const radius = 0.06 * side * big * (0.4 + g);
      const glow = pen.createRadialGradient(x, y, 0, x, y, radius);
      // Two hex digits of alpha are appended, so the colour must be written as # and six digits;
      // addColorStop throws for what it can't read.
      glow.addColorStop(0.7, `${colour}55`);
      glow.addColorStop(1, `${colour}00`);
      pen.globalCompositeOperation = 'screen';
      pen.globalAlpha = opacity * (0.25 + 0.25 * Math.sin(t + i));
      pen.fillStyle = glow;
      disc(pen, x, y, radius);
    },
  },
  dust: {
    label: 'Film dust and scratches',
    share: 0.4,
    draw({ pen, width, height, side, t, i, g, big }) {
      // Dust changes twelve times a second and stands still in between, as on film.
      const n = Math.floor(12 * t);
      // A fresh draw for each particle and step; only the values above 0.82 show.
      if (hash01(13 * i + n) <= 0.82) return;
      const [x, y] = [hash01(i + 7 * n) * width, hash01(3 * i + n) * height];
      if (i % 5 === 0) {
        pen.strokeStyle = 'rgba(20,20,20,0.35)';
        pen.lineWidth = 1;
        pen.beginPath();
        pen.moveTo(x, 0);
        // The lean depends on the step alone, so all scratches of one step lean alike, by up to 4
        // pixels.
        pen.lineTo(x + (hash01(n) - 0.5) * 8, height);
        pen.stroke();
        return;
      }
      pen.fillStyle = i % 2 === 1 ? 'rgba(0,0,0,0.5)' : 'rgba(255,255,255,0.5)';
      disc(pen, x, y, 0.002 * side * big * (1 + 2 * g));
    },
  },
  embers: {
    label: 'Fire embers',
    colours: ['#ffb347', '#ff6b1a', '#ffd27f'],
    draw({ pen, width, height, side, t, i, h, p, m, g, big, fast, colour, opacity }) {
      const y = rising(p + t * fast * (0.08 + 0.12 * m));
      const radius = 0.004 * side * big * (0.5 + g);
      // The fade from the bottom is multiplied by a flicker between 0.2 and 1.
      pen.globalAlpha = opacity * Math.min(1, 2 * (1.05 - y)) * (0.6 + 0.4 * Math.sin(9 * t + i));
      pen.shadowColor = colour;
      pen.shadowBlur = 4 * radius;
      disc(pen, (h + 0.04 * Math.sin(2 * t + i)) * width, y * height, radius);
    },
  },
  stars: { label: 'Twinkling stars', draw: twinkle },
  leaves: {
    label: 'Falling leaves',
    colours: ['#d9822b', '#c0392b', '#e1b12c', '#8e5b2c'],
    draw({ pen, width, height, side, t, i, h, p, m, g, big, fast }) {
      const y = ((p + t * fast * (0.06 + 0.06 * m)) % 1.1) - 0.05;
      const k = 0.018 * side * big * (0.6 + g);
      pen.translate((h + 0.05 * Math.sin(1.2 * t + i)) * width, y * height);
      pen.rotate(1.2 * Math.sin(1.5 * t + i) + i);
      pen.beginPath();
      pen.ellipse(0, 0, k, 0.45 * k, 0, 0, 2 * Math.PI);
      pen.fill();
      pen.strokeStyle = 'rgba(0,0,0,0.25)';
      pen.lineWidth = Math.max(1, 0.06 * k);
      pen.beginPath();
      pen.moveTo(-k, 0);
      pen.lineTo(k, 0);
      pen.stroke();
    },
  },
  fireflies: {
    label: 'Fireflies',
    share: 0.5,
    draw({ pen, width, height, side, t, i, h, p, big, fast, opacity }) {
      const radius = 0.004 * side * big;
      pen.fillStyle = '#e8ff8a';
      pen.shadowColor = '#e8ff8a';
      pen.shadowBlur = 6 * radius;
      pen.globalAlpha = opacity * Math.max(0, Math.sin(2 * t + 3 * i));
      disc(
        pen,
        (h + 0.05 * Math.sin(0.4 * t * fast + 2 * i)) * width,
        (p + 0.05 * Math.cos(0.3 * t * fast + i)) * height,
        radius,
      );
    },
  },
};

const WHITE = ['#ffffff'] as const;

/** All particles of a layer at a time counted from its start. */
export function drawParticles(
  pen: Surface,
  width: number,
  height: number,
  settings: Partial<ParticleSettings>,
  t: number,
  opacity: number,
): void {
  const { type, amount, size, speed, color } = { ...defaultParticles(), ...settings };
  // Only own keys count: a type such as "toString" would otherwise find an inherited function. An
  // unknown type draws nothing.
  const kind = Object.hasOwn(PARTICLE_KINDS, type) ? PARTICLE_KINDS[type] : undefined;
  if (!kind || opacity <= 0.002) return;
  const count = Math.round(10 + 190 * amount);
  const colours = color ? [color] : (kind.colours ?? WHITE);
  // With 105 particles and a share of 0.35 the limit is 36.75, so numbers 0 to 36 are drawn.
  for (let i = 0; i < count && i <= count * (kind.share ?? 1); i++) {
    const colour = colours[i % colours.length]!;
    pen.save();
    pen.globalAlpha = opacity;
    pen.fillStyle = colour;
    // Nothing here depends on the amount, so raising it adds particles while the others keep their
    // way.
    const own = { i, h: hash01(i), p: hash01(i + 77), m: hash01(i + 191), g: hash01(i + 313) };
    const factors = { big: 0.4 + 1.6 * size, fast: 0.3 + 1.7 * speed };
    kind.draw({ pen, width, height, side: Math.min(width, height), t, ...own, ...factors, colour, opacity });
    pen.restore();
  }
}
