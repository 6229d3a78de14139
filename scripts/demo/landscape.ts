/** Painted landscapes in layers, so that a camera can move over them and the wind can go through the grass. */
import { blend, type Canvas2D, chance, ink, type Rgb, rgb, rough, sheet } from './brushes';

export interface Weather {
  /** From the top of the sky to the horizon. */
  sky: readonly Rgb[];
  /** Place in fractions of the picture, size in fractions of its width. */
  sun: { x: number; y: number; colour: Rgb; size: number };
  /** What distance fades into, and the colour of the nearest hill. */
  haze: Rgb;
  near: Rgb;
  seed: number;
}

export const NOON: Weather = {
  sky: ['#3f86c2', '#84bbdf', '#d3e9ec', '#f4f2d8'].map(rgb),
  sun: { x: 0.8, y: 0.2, colour: rgb('#fffbe2'), size: 0.42 },
  haze: rgb('#c6dfc6'),
  near: rgb('#3a6b2f'),
  seed: 12,
};

export const EVENING: Weather = {
  sky: ['#5d9fd0', '#a9cfdf', '#f0e6c6', '#fdeec4'].map(rgb),
  sun: { x: 0.2, y: 0.26, colour: rgb('#fff3cf'), size: 0.5 },
  haze: rgb('#e6d9a4'),
  near: rgb('#4c6a2a'),
  seed: 31,
};

/** Room beside the picture for a camera that moves. */
const SPARE = 1.25;

export interface Landscape {
  /** `shift` is the camera's way to the right, in pixels of the nearest hill. */
  draw(g: Canvas2D, shift: number, seconds: number): void;
}

/**
 * The sky, clouds and hills are painted once here; a frame only shifts the finished sheets and
 * lays them down from far to near. It takes at least two ridges, because depth is divided by
 * ridges - 1.
 */
export function landscape(width: number, height: number, weather: Weather, ridges = 4): Landscape {
  // One pixel of a picture 720 high, so that sizes keep their proportion at other heights.
  const unit = height / 720;
  // The clouds and then each ridge draw from this one sequence. An extra call in the clouds
  // changes the trees and strokes behind it too.
  const random = chance(weather.seed * 99 + 3);
  const sky = paintSky(width, height, weather);
  const clouds = paintClouds(width * 2, height * 0.6, unit, weather, random);
  const hills = Array.from({ length: ridges }, (_, i) =>
    paintRidge(width * SPARE, height, unit, weather, i, i / (ridges - 1), random),
  );
  return {
    draw(g, shift, seconds) {
      g.drawImage(sky, 0, 0);
      // The sheet is twice as wide as the picture and starts 0.35 of a width to the left, which
      // leaves room for the drift to the right. At 1280 by 720 that lasts about 64 seconds even
      // with a still camera.
      g.drawImage(clouds, -width * 0.35 - shift * 0.05 + seconds * 7 * unit, 0);
      hills.forEach((hill, i) => {
        // Far hills move less than near ones. With four ridges the factors are about 0.11, 0.33,
        // 0.63 and 1, so the nearest hill follows the camera fully, and a shift of up to a quarter
        // of the width stays covered by the spare.
        g.drawImage(hill, -shift * ((i + 1) / ridges) ** 1.6, 0);
      });
    },
  };
}

function paintSky(width: number, height: number, { sky, sun }: Weather): HTMLCanvasElement {
  const g = sheet(width, height);
  const air = g.createLinearGradient(0, 0, 0, height * 0.8);
  sky.forEach((colour, i) => {
    // The colours are spread evenly down to 0.8 of the height, and the last one goes on below
    // that. It takes at least two.
    air.addColorStop(i / (sky.length - 1), ink(colour));
  });
  g.fillStyle = air;
  g.fillRect(0, 0, width, height);
  // Screen can only lighten, so the three glows add up around the sun without dulling the sky. At
  // noon and a width of 1280 their radii are about 806, 323 and 70 pixels.
  g.globalCompositeOperation = 'screen';
  for (const [size, strength] of [
    [1.5, 0.5],
    [0.6, 0.55],
    [0.13, 1],
  ] as const) {
    const x = sun.x * width;
    const y = sun.y * height;
    const glow = g.createRadialGradient(x, y, 0, x, y, size * sun.size * width);
    glow.addColorStop(0, ink(sun.colour, strength));
    glow.addColorStop(0.35, ink(sun.colour, strength * 0.35));
    glow.addColorStop(1, ink(sun.colour, 0));
    g.fillStyle = glow;
    g.fillRect(0, 0, width, height);
  }
  return g.canvas;
}

function paintClouds(
  width: number,
  height: number,
  unit: number,
  { sky, haze }: Weather,
  random: () => number,
): HTMLCanvasElement {
  const g = sheet(width, height);
  const shade = blend(sky[1]!, haze, 0.35);
  // One cloud to each thirteenth of the sheet, moved by up to 0.8 of that slot, which scatters
  // them without leaving long empty stretches.
  for (let cloud = 0; cloud < 13; cloud++) {
    const x = (cloud + random() * 0.8) * (width / 13);
    const y = height * (0.16 + random() * 0.62);
    // Clouds shrink towards the horizon: the last factor goes from 1.09 for the highest to 0.47
    // for the lowest.
    const size = (26 + random() * 46) * unit * (1.25 - y / height);
    const puffs = 24 + size * 0.8;
    // Shaded bellies first, then the lit tops.
    for (const lit of [false, true]) {
      for (let i = 0; i < puffs; i++) {
        const across = (random() - 0.5) * 2;
        const px = x + across * size * 2.6;
        // The square makes a dome: puffs in the middle may climb by 0.9 of the size, those at the
        // sides hardly at all, so the underside stays fairly flat. Lit puffs sit a little higher
        // than shaded ones, which leaves the bellies showing.
        const py = y - (1 - across * across) * random() * size * 0.9 - (lit ? size * 0.18 : -size * 0.06);
        const r = size * (0.26 + random() * 0.42) * (1 - Math.abs(across) * 0.5);
        const puff = g.createRadialGradient(px, py, 0, px, py, r);
        const colour = lit ? rgb('#ffffff') : shade;
        puff.addColorStop(0, ink(colour, lit ? 0.5 : 0.3));
        puff.addColorStop(0.6, ink(colour, lit ? 0.26 : 0.16));
        puff.addColorStop(1, ink(colour, 0));
        g.fillStyle = puff;
        // The gradient has faded to nothing at radius r, so this square holds the whole puff and
        // spares filling the sheet.
        g.fillRect(px - r, py - r, r * 2, r * 2);
      }
    }
  }
  return g.canvas;
}

/** A row of hills; `depth` is 0 for the furthest and 1 for the nearest. */
function paintRidge(
  width: number,
  height: number,
  unit: number,
  { haze, near, seed, sun }: Weather,
  index: number,
  depth: number,
  random: () => number,
): HTMLCanvasElement {
  const g = sheet(width, height);
  const line = rough(seed + index * 13);
  const base = height * (0.5 + 0.3 * depth);
  // Far hills swing by 0.26 of the height, the nearest by about 0.1, so the front stays a calm
  // slope.
  const swing = height * 0.26 * (1 - depth * 0.62);
  // Multiplied by the spare width so that the extra room adds more hills instead of stretching
  // them.
  const waves = (2.2 + depth * 1.2) * SPARE;
  // Canvas y grows downwards, so a high value of the line lifts the crest. Where it equals 0.42
  // the crest lies on the base, and index * 3 takes each ridge from another stretch of its line.
  const top = (x: number) => base - swing * (line((x / width) * waves + index * 3, depth < 0.4 ? 5 : 3) - 0.42);
  const colour = blend(haze, near, depth ** 1.1 * 0.92 + 0.08);

  const ground = g.createLinearGradient(0, base - swing * 0.6, 0, base + height * 0.28);
  ground.addColorStop(0, ink(blend(colour, sun.colour, 0.14)));
  ground.addColorStop(0.4, ink(colour));
  // The foot of a hill fades towards the haze, which sets it off from the next ridge. The nearest
  // has none in front of it and keeps its colour.
  ground.addColorStop(1, ink(blend(colour, haze, depth > 0.95 ? 0 : 0.55)));
  g.fillStyle = ground;
  g.beginPath();
  g.moveTo(0, height);
  for (let x = 0; x <= width; x += 2) g.lineTo(x, top(x));
  g.lineTo(width, height);
  g.fill();

  // With four ridges the depths are 0, 1/3, 2/3 and 1, so only the two in the middle carry trees.
  if (depth > 0.2 && depth < 0.95) {
    const trees = (width / unit) * 0.05;
    for (let i = 0; i < trees; i++) {
      const x = random() * width;
      // A second stretch of the same line decides where trees may stand, so they gather in groves
      // with bare slopes between.
      if (line((x / width) * 9 + 90, 2) < 0.4) continue;
      const size = unit * (13 + depth * 26) * (0.7 + random() * 0.6);
      // Planted 4 units below the crest, so that no trunk hangs in the air on a slope.
      paintTree(g, x, top(x) + 4 * unit, size, blend(colour, near, 0.42), sun.colour, random);
    }
  }
  // Light and shade of the meadows, as soft strokes along the slope.
  for (let i = 0; i < 420 * depth; i++) {
    const x = random() * width;
    const y = top(x) + (10 + random() * height * 0.22) * unit;
    g.strokeStyle = ink(random() > 0.45 ? blend(colour, sun.colour, 0.35) : blend(colour, near, 0.5), 0.1);
    g.lineWidth = (1.5 + random() * 4) * unit;
    g.beginPath();
    g.moveTo(x, y);
    g.quadraticCurveTo(x + 30 * unit, y - 3 * unit, x + (50 + random() * 60) * unit, y + 4 * unit);
    g.stroke();
  }
  return g.canvas;
}

/** A round, leafy tree, lit from above. */
function paintTree(
  g: Canvas2D,
  x: number,
  y: number,
  size: number,
  colour: Rgb,
  light: Rgb,
  random: () => number,
): void {
  g.fillStyle = ink(blend(colour, [40, 30, 20], 0.4));
  g.fillRect(x - size * 0.05, y - size * 0.4, size * 0.1, size * 0.4);
  // Sixteen clumps from the bottom up, each row narrower and lighter, so the lit ones overlap the
  // darker ones below.
  for (let i = 0; i < 16; i++) {
    const up = i / 16;
    const px = x + (random() - 0.5) * size * (0.9 - up * 0.45);
    const py = y - size * (0.32 + up * 0.6);
    g.fillStyle = ink(blend(colour, light, up * 0.24 + random() * 0.06));
    g.beginPath();
    // An end angle of 7 is more than a full turn of about 6.28, which canvas draws as a closed
    // ellipse.
    g.ellipse(px, py, size * 0.19, size * 0.16, 0, 0, 7);
    g.fill();
  }
}

interface Blade {
  x: number;
  y: number;
  length: number;
  /**
   * Sideways reach as a share of the length, from -0.35 to 0.35.
   */
  lean: number;
  width: number;
  colour: string;
  flower?: { colour: string; size: number; petals: boolean };
}

const PETALS = ['#fff8e6', '#f9d648', '#ef87ad', '#ffffff', '#bd9bf0', '#f46d5b'];

/** A strip of grass and flowers that moves in the wind. */
export class Grass {
  private readonly blades: Blade[];

  constructor(
    width: number,
    private readonly unit: number,
    options: {
      from: number;
      to: number;
      count: number;
      length: number;
      flowers: number;
      dark: Rgb;
      light: Rgb;
      seed: number;
    },
  ) {
    const random = chance(options.seed);
    // One depth sets the foot, length, thickness and colour together, so lower blades look nearer.
    // Sorting by the foot afterwards makes near blades paint over far ones.
    this.blades = Array.from({ length: options.count }, () => {
      const depth = random();
      const flower = random() < options.flowers;
      const near = 0.45 + depth * 0.75;
      // The order of these fields is the order in which random numbers are taken, and a flower
      // takes three more. Moving or adding one changes the whole field.
      return {
        x: random() * width,
        y: options.from + (options.to - options.from) * depth,
        length: options.length * near * (0.55 + random() * 0.6) * (flower ? 1.12 : 1),
        lean: (random() - 0.5) * 0.7,
        width: unit * (1.1 + depth * 2.2),
        colour: ink(blend(options.dark, options.light, random() * 0.75 + depth * 0.15)),
        ...(flower && {
          flower: {
            colour: PETALS[Math.floor(random() * PETALS.length)]!,
            size: unit * near * (3.2 + random() * 4),
            petals: random() > 0.4,
          },
        }),
      };
    }).sort((a, b) => a.y - b.y);
  }

  draw(g: Canvas2D, shift: number, seconds: number): void {
    g.lineCap = 'round';
    for (const blade of this.blades) {
      const x = blade.x - shift;
      // Gusts run over the field as waves, and each blade trembles a little by itself.
      const wind =
        Math.sin(seconds * 1.5 - blade.x / (190 * this.unit)) * 0.16 +
        Math.sin(seconds * 3.3 + blade.x * 0.7) * 0.035 +
        0.06;
      // The wind stays between about -0.14 and 0.26. Its phase comes from the blade's place in the
      // field, not on the screen, so gusts do not travel with the camera; they run right at 285
      // units a second.
      const tipX = x + (blade.lean + wind) * blade.length * 0.75;
      const tipY = blade.y - blade.length * (1 - Math.abs(wind) * 0.12);
      g.strokeStyle = blade.colour;
      g.lineWidth = blade.width;
      g.beginPath();
      g.moveTo(x, blade.y);
      // The control point follows only the blade's own lean, so the foot stands firm and the wind
      // bends the upper part.
      g.quadraticCurveTo(x + blade.lean * blade.length * 0.15, blade.y - blade.length * 0.6, tipX, tipY);
      g.stroke();
      // Painted together with its blade, so that nearer grass can still cover it.
      if (blade.flower) paintFlower(g, tipX, tipY, blade.flower);
    }
  }
}

function paintFlower(g: Canvas2D, x: number, y: number, flower: NonNullable<Blade['flower']>): void {
  const { size, colour } = flower;
  g.fillStyle = colour;
  if (!flower.petals) {
    g.beginPath();
    g.ellipse(x, y, size * 0.8, size * 0.9, 0, 0, 7);
    g.fill();
    return;
  }
  // Six petals 60 degrees apart, on a ring lower than it is wide, as if seen at a slant.
  for (let i = 0; i < 6; i++) {
    g.beginPath();
    g.ellipse(
      x + Math.cos(i * 1.047) * size * 0.62,
      y + Math.sin(i * 1.047) * size * 0.5,
      size * 0.5,
      size * 0.36,
      i * 1.047,
      0,
      7,
    );
    g.fill();
  }
  // A yellow heart would vanish on yellow petals, so those flowers get a brown one.
  g.fillStyle = colour === '#f9d648' ? '#b5701e' : '#f2bf33';
  g.beginPath();
  g.ellipse(x, y, size * 0.34, size * 0.3, 0, 0, 7);
  g.fill();
}
