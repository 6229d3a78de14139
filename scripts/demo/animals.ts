/** The two animals of the sample clips, painted hair by hair in parts that can move. */
import { type Canvas2D, type Coat, chance, type Form, ink, paintCoat, type Rgb, rgb, sheet } from './brushes';

/** A painted part that turns about a point. */
interface Part {
  canvas: HTMLCanvasElement;
  /** The point, in the part's own pixels. */
  x: number;
  y: number;
}

/** Parts are painted larger than they show, so that they stay sharp. */
const FINE = 2;

/**
 * The scale lets `paint` and `joint` use plain units while the canvas holds FINE times as many
 * pixels each way: the rabbit's ear of 80 x 190 lies on 160 x 380. The joint is kept unscaled, and
 * `place` multiplies it.
 */
function paintPart(
  width: number,
  height: number,
  joint: readonly [number, number],
  paint: (g: Canvas2D) => void,
): Part {
  const g = sheet(width * FINE, height * FINE);
  g.scale(FINE, FINE);
  paint(g);
  return { canvas: g.canvas, x: joint[0], y: joint[1] };
}

/**
 * Puts the part's joint on (x, y) and turns and stretches about it. The image is drawn last,
 * shifted back by the joint in canvas pixels: for an ear with its joint at (40, 176) that is (-80,
 * -352), which the scale of 1 / FINE brings back to (-40, -176).
 */
function place(
  g: Canvas2D,
  part: Part,
  x: number,
  y: number,
  turn = 0,
  stretch: readonly [number, number] = [1, 1],
): void {
  g.save();
  g.translate(x, y);
  g.rotate(turn);
  g.scale(stretch[0] / FINE, stretch[1] / FINE);
  g.drawImage(part.canvas, -part.x * FINE, -part.y * FINE);
  g.restore();
}

/**
 * Coats run from dark to light, and `paintCoat` blends two neighbours, so a list needs at least
 * two colours.
 */
const FUR: readonly Rgb[] = ['#4a3526', '#7b5c40', '#a98560', '#d3b48b', '#efdcb9'].map(rgb);
const CREAM = rgb('#fff3dc');

/** An eye with the sky in it. */
function paintEye(g: Canvas2D, x: number, y: number, size: number, open: number): void {
  g.save();
  g.translate(x, y);
  g.fillStyle = 'rgba(60,38,24,.55)';
  g.beginPath();
  // An end angle of 7 is more than a full turn, which closes the ellipse. The lower limits here
  // and in the pupil leave a shut eye as a thin line: at size 15 the pupil is still 0.9 high on
  // each side of its middle.
  g.ellipse(0, 0, size * 1.22, size * 1.2 * Math.max(0.16, open), 0, 0, 7);
  g.fill();
  g.fillStyle = '#140c0a';
  g.beginPath();
  g.ellipse(0, 0, size, size * Math.max(0.06, open), 0, 0, 7);
  g.fill();
  // The clip takes the path of the pupil just filled, so it must come before the next `beginPath`;
  // it keeps glow and reflections inside until `restore`. An eye at 0.4 or less gets none of them.
  if (open > 0.4) {
    g.clip();
    const deep = g.createRadialGradient(0, size * 0.5, 0, 0, size * 0.3, size * 0.9);
    deep.addColorStop(0, 'rgba(150,92,48,.75)');
    deep.addColorStop(1, 'rgba(60,30,16,0)');
    g.fillStyle = deep;
    g.fillRect(-size, -size, size * 2, size * 2);
    g.fillStyle = 'rgba(255,255,255,.95)';
    g.beginPath();
    g.ellipse(-size * 0.32, -size * 0.38, size * 0.27, size * 0.23, -0.4, 0, 7);
    g.fill();
    g.fillStyle = 'rgba(205,228,245,.4)';
    g.beginPath();
    g.ellipse(size * 0.3, size * 0.42, size * 0.3, size * 0.14, -0.3, 0, 7);
    g.fill();
  }
  g.restore();
}

export interface BunnyPose {
  /** Ears turn outwards, in radians. */
  leftEar: number;
  rightEar: number;
  /** The head tilts, in radians. */
  head: number;
  /** 1 open, 0 shut. */
  eyes: number;
  /** The nose goes up and down, -1 to 1. */
  nose: number;
  /** Breathing in, 0 to 1. */
  breath: number;
}

/** A young rabbit that sits and looks at you; 300 x 420 pixels around its feet. */
export class Bunny {
  private readonly body: Part;
  private readonly head: Part;
  /**
   * One ear serves both sides; `draw` mirrors it for the left.
   */
  private readonly ear: Part;

  /**
   * Painting thousands of hairs is slow, so it happens once here and `draw` only moves the
   * finished parts. The same seed gives the same animal. In `coat`, `part` is spread last so that
   * it overrides the defaults.
   */
  constructor(seed = 5) {
    const coat = (part: Partial<Coat> & Pick<Coat, 'lie'>): Coat => ({
      colours: FUR,
      length: 9,
      width: 1.1,
      density: 2600,
      seed,
      ...part,
    });
    this.ear = paintPart(80, 190, [40, 176], (g) => {
      const ear: Form = { x: 40, y: 96, rx: 24, ry: 86 };
      paintCoat(g, [ear], coat({ lie: () => -Math.PI / 2, length: 8 }));
      g.save();
      // The blur softens the bare skin's edge; `restore` ends it before the hairs, which must stay
      // sharp.
      g.filter = 'blur(2.5px)';
      const inside = g.createLinearGradient(0, 20, 0, 170);
      inside.addColorStop(0, 'rgba(232,170,146,.75)');
      inside.addColorStop(0.6, 'rgba(214,140,120,.95)');
      inside.addColorStop(1, 'rgba(150,92,74,.9)');
      g.fillStyle = inside;
      g.beginPath();
      g.ellipse(41, 104, 13, 66, 0, 0, 7);
      g.fill();
      g.restore();
      // Light hairs reach over the edge.
      const random = chance(seed + 9);
      for (let i = 0; i < 260; i++) {
        const side = random() > 0.5 ? 1 : -1;
        const y = 40 + random() * 125;
        // A point on the edge of the skin's ellipse at height y: at 104, its middle, x is 28 or
        // 54. The hair starts 3 pixels outside that edge and bends inwards.
        const x = 41 + side * 13 * Math.sqrt(Math.max(0, 1 - ((y - 104) / 66) ** 2));
        g.strokeStyle = ink(CREAM, 0.5);
        g.lineWidth = 0.9;
        g.beginPath();
        g.moveTo(x + side * 3, y);
        g.quadraticCurveTo(x, y - 4, x - side * (3 + random() * 6), y - 9);
        g.stroke();
      }
    });
    // Later forms cover earlier ones: the tail goes behind the body, the front paws over the
    // chest, and the feet over the paws.
    this.body = paintPart(320, 300, [160, 290], (g) => {
      const tail: Form = { x: 262, y: 232, rx: 30, ry: 27 };
      paintCoat(
        g,
        [tail],
        coat({ colours: [rgb('#b9a68c'), CREAM, rgb('#ffffff')], lie: (x, y) => Math.atan2(y - 232, x - 262) }),
      );
      const chest: Form = { x: 158, y: 150, rx: 82, ry: 124 };
      // Hair hangs straight down at the middle and leans outwards to the sides, 0.3 radians at 50
      // pixels; the sine adds a slight wave.
      const down = (x: number, y: number) => Math.PI / 2 + (x - 158) * -0.006 + Math.sin(y / 26) * 0.12;
      paintCoat(
        g,
        [{ x: 92, y: 220, rx: 62, ry: 62 }, { x: 226, y: 220, rx: 62, ry: 62 }, chest],
        coat({
          lie: down,
          length: 12,
          // Strongest at (158, 165) with 0.95, and gone at 50 pixels sideways or 92 up and down.
          // The power below 1 holds the light colour longer before it fades: halfway out it is
          // still about 0.63.
          patch: (x, y) => [CREAM, Math.max(0, 1 - Math.hypot((x - 158) / 50, (y - 165) / 92)) ** 0.6 * 0.95],
        }),
      );
      const paw = (x: number): Form => ({ x, y: 250, rx: 23, ry: 40 });
      paintCoat(g, [paw(134), paw(184)], coat({ lie: () => Math.PI / 2, length: 9 }));
      paintCoat(
        g,
        [
          { x: 88, y: 279, rx: 44, ry: 15 },
          { x: 230, y: 279, rx: 44, ry: 15 },
          { x: 133, y: 282, rx: 25, ry: 14 },
          { x: 185, y: 282, rx: 25, ry: 14 },
        ],
        coat({ lie: () => Math.PI / 2 + 0.2, length: 6, colours: FUR.slice(1) }),
      );
    });
    this.head = paintPart(240, 220, [120, 180], (g) => {
      const skull: Form = { x: 120, y: 96, rx: 82, ry: 76 };
      const cheeks: Form[] = [
        { x: 70, y: 132, rx: 44, ry: 38 },
        { x: 170, y: 132, rx: 44, ry: 38 },
      ];
      const muzzle: Form = { x: 120, y: 142, rx: 42, ry: 34 };
      const away = (x: number, y: number) => Math.atan2(y - 112, (x - 120) * 1.1);
      paintCoat(
        g,
        [...cheeks, skull, muzzle],
        coat({
          lie: away,
          length: 8,
          // Light around the mouth, and at least 0.45 within 27 pixels of an eye. Near the mouth
          // the share goes above 1, which `blend` limits. The eye centres here must match those in
          // `draw`.
          patch: (x, y) => {
            const eyes = Math.min(Math.hypot(x - 70, y - 98), Math.hypot(x - 170, y - 98));
            const mouth = Math.hypot((x - 120) / 46, (y - 154) / 32);
            return [CREAM, Math.max(0, 1.2 - mouth, eyes < 27 ? 0.5 : 0) * 0.9];
          },
        }),
      );
    });
  }

  /** Stands on the point (0, 0). */
  draw(g: Canvas2D, pose: BunnyPose): void {
    const lift = pose.breath * 2.5;
    // The joint is near the feet, so breathing stretches the body upwards while the feet stay put;
    // `lift` takes the head along.
    place(g, this.body, 0, 4, 0, [1 + pose.breath * 0.012, 1 + pose.breath * 0.01]);
    g.save();
    g.translate(0, -196 - lift);
    g.rotate(pose.head);
    // A negative turn tips an ear to the left and a positive one to the right, hence the opposite
    // signs. The mirroring applies before the turn and doesn't change its direction.
    place(g, this.ear, -36, -66, -0.18 - pose.leftEar, [-1, 1]);
    place(g, this.ear, 36, -66, 0.18 + pose.rightEar);
    // The head hides where ears and neck begin.
    place(g, this.head, 0, 58);
    // The top of the head's canvas in the turned frame: placed at 58, less the joint's 180. Adding
    // a height from the head's painting gives its place here, so the eyes land on 98 as painted.
    const y = 58 - 180;
    paintEye(g, -50, y + 98, 15, pose.eyes);
    paintEye(g, 50, y + 98, 15, pose.eyes);
    this.drawNose(g, y + 138 + pose.nose * 1.6, pose.nose);
    g.restore();
  }

  private drawNose(g: Canvas2D, y: number, nose: number): void {
    g.fillStyle = '#c9796c';
    g.beginPath();
    g.moveTo(-11, y - 5);
    g.quadraticCurveTo(0, y - 10, 11, y - 5);
    g.quadraticCurveTo(7, y + 5, 0, y + 7);
    g.quadraticCurveTo(-7, y + 5, -11, y - 5);
    g.fill();
    g.fillStyle = 'rgba(255,235,225,.5)';
    g.beginPath();
    g.ellipse(-2, y - 4.5, 5, 1.6, -0.1, 0, 7);
    g.fill();
    g.strokeStyle = 'rgba(92,54,40,.8)';
    g.lineWidth = 2;
    g.beginPath();
    g.moveTo(0, y + 7);
    g.lineTo(0, y + 14);
    // The mouth's corners take back part of the nose's movement: when the nose drops 1.6 pixels,
    // they drop only 0.6.
    g.moveTo(-15, y + 17 - nose);
    g.quadraticCurveTo(-6, y + 23, 0, y + 14);
    g.quadraticCurveTo(6, y + 23, 15, y + 17 - nose);
    g.stroke();
    g.lineWidth = 0.9;
    g.strokeStyle = 'rgba(255,250,240,.75)';
    for (const side of [-1, 1]) {
      for (let i = 0; i < 5; i++) {
        g.beginPath();
        g.moveTo(side * (20 + i * 2), y + 4 + i * 3);
        // The roots just follow the nose, while the middle moves 2 pixels more and the tip 4, so
        // the whiskers swing.
        g.quadraticCurveTo(
          side * 62,
          y - 8 + i * 9 + nose * 2,
          side * (96 - i * 3),
          y - 12 + i * 14 + nose * 4,
        );
        g.stroke();
      }
    }
  }
}

const BROWN: readonly Rgb[] = ['#3d2f22', '#66513a', '#8e7654', '#b59d78'].map(rgb);
const ORANGE: readonly Rgb[] = ['#9a3c12', '#d8641f', '#f28b35', '#ffb866'].map(rgb);
const WHITE: readonly Rgb[] = ['#9b948b', '#d8d2c6', '#f6f2e8', '#ffffff'].map(rgb);

export interface BirdPose {
  /** Turns of head and tail, in radians. */
  head: number;
  /**
   * Added to the resting angle. The tail points left, so a positive turn raises its tip; the head
   * faces right, so there a positive turn lowers the beak.
   */
  tail: number;
  /** How far the beak is open, 0 to 1. */
  beak: number;
  eyes: number;
  breath: number;
}

/** A robin on its perch, seen from the side; it stands on the point (0, 0) and is some 260 pixels high. */
export class Bird {
  private readonly body: Part;
  private readonly head: Part;
  private readonly wing: Part;
  private readonly tail: Part;

  constructor(seed = 3) {
    const coat = (part: Partial<Coat> & Pick<Coat, 'lie' | 'colours'>): Coat => ({
      length: 10,
      width: 1.6,
      density: 1900,
      seed,
      ...part,
    });
    this.tail = paintPart(170, 70, [160, 30], (g) => {
      for (let i = 0; i < 6; i++) {
        // Each feather lies 4 pixels lower and turns 0.03 radians further than the one before,
        // which spreads the fan from -0.05 to 0.1.
        const feather: Form = { x: 82, y: 24 + i * 4, rx: 80, ry: 9, turn: -0.05 + i * 0.03 };
        paintCoat(g, [feather], coat({ colours: BROWN.slice(0, 3), lie: () => Math.PI, length: 16 }));
        g.strokeStyle = 'rgba(30,20,12,.5)';
        g.lineWidth = 1;
        g.beginPath();
        g.moveTo(156, 26 + i * 3);
        g.lineTo(8, 22 + i * 5);
        g.stroke();
      }
    });
    this.body = paintPart(260, 230, [140, 214], (g) => {
      const trunk: Form = { x: 128, y: 120, rx: 104, ry: 84, turn: -0.5 };
      const breast: Form = { x: 166, y: 96, rx: 68, ry: 76, turn: -0.2 };
      paintCoat(
        g,
        [trunk, breast],
        coat({
          colours: BROWN,
          // About 143 degrees: down and to the left, towards the tail.
          lie: (x, y) => 2.5 + (y - 118) * 0.004 + (x - 130) * 0.002,
          length: 13,
          patch: (x, y) => {
            // Across the body from the back to the belly.
            const low = (y - 118) * 0.8 + (x - 132) * 0.62;
            // With a share of 0 the colour given doesn't matter. Beyond 8 the patch grows to full
            // strength at 26: at (166, 118) `low` is about 21, which gives 0.73 of orange, as the
            // point lies in front.
            if (low < 8) return [BROWN[2]!, 0];
            const front = x - 132 - Math.max(0, y - 96) * 0.85 > 0;
            return [front ? ORANGE[2]! : WHITE[2]!, Math.min(1, (low - 8) / 18)];
          },
        }),
      );
    });
    this.wing = paintPart(210, 110, [182, 34], (g) => {
      const rows: readonly (readonly [number, number, number, number])[] = [
        [88, 62, 86, 15],
        [96, 54, 80, 16],
        [108, 46, 72, 18],
        [126, 42, 58, 22],
      ];
      // The long, dark feathers come first, and the shorter rows above overlap them. The pale arc
      // runs only along each row's lower edge.
      rows.forEach(([x, y, rx, ry], i) => {
        paintCoat(
          g,
          [{ x, y, rx, ry, turn: -0.22 }],
          coat({
            colours: i < 2 ? BROWN.slice(0, 2) : BROWN.slice(0, 3),
            lie: () => Math.PI - 0.25,
            length: 18,
            width: 1.9,
          }),
        );
        g.strokeStyle = 'rgba(232,214,178,.5)';
        g.lineWidth = 1.6;
        g.beginPath();
        g.ellipse(x, y, rx * 0.97, ry * 0.95, -0.22, 0.35, 2.7);
        g.stroke();
      });
    });
    this.head = paintPart(170, 160, [74, 112], (g) => {
      const skull: Form = { x: 82, y: 78, rx: 60, ry: 56 };
      paintCoat(
        g,
        [skull],
        coat({
          colours: BROWN,
          // Hair points away from a spot on the line of the beak, so it runs back over the head.
          lie: (x, y) => Math.atan2(y - 84, x - 146),
          length: 8,
          patch: (x, y) => {
            const face = Math.hypot((x - 116) / 52, (y - 104) / 50);
            // The steep factor keeps the border of the face narrow: full orange up to about 0.87,
            // none from 1.04.
            return [ORANGE[2]!, Math.max(0, Math.min(1, (1.04 - face) * 6))];
          },
        }),
      );
    });
  }

  /**
   * The order is from back to front. The legs come first so that the body hides their tops, and
   * the beak comes before the head, which covers its root.
   */
  draw(g: Canvas2D, pose: BirdPose): void {
    for (const x of [-4, 26]) this.drawLeg(g, x);
    place(g, this.tail, -86, -70, -0.34 + pose.tail);
    place(g, this.body, 0, -22, 0, [1 + pose.breath * 0.012, 1 + pose.breath * 0.018]);
    place(g, this.wing, 34, -136, -0.3 + pose.breath * 0.01);
    g.save();
    g.translate(46, -150 - pose.breath * 2);
    g.rotate(pose.head);
    this.drawBeak(g, pose.beak);
    place(g, this.head, 0, 0);
    paintEye(g, 36, -42, 9.5, pose.eyes);
    g.restore();
  }

  private drawBeak(g: Canvas2D, open: number): void {
    for (const half of [-1, 1]) {
      g.save();
      g.translate(55, -28);
      // The halves turn in opposite directions about their shared root, up to 0.24 radians each.
      g.rotate(half * open * 0.24);
      g.fillStyle = half < 0 ? '#3b3029' : '#5a483a';
      g.beginPath();
      g.moveTo(0, 0);
      g.lineTo(0, half * 9);
      g.quadraticCurveTo(22, half * 7, 40, half < 0 ? 1 : 0);
      g.closePath();
      g.fill();
      g.restore();
    }
  }

  private drawLeg(g: Canvas2D, x: number): void {
    g.strokeStyle = '#6b4a35';
    g.lineCap = 'round';
    g.lineWidth = 5;
    g.beginPath();
    g.moveTo(x - 6, -44);
    g.lineTo(x, -6);
    g.stroke();
    g.lineWidth = 6;
    for (const toe of [-9, 2, 13]) {
      g.beginPath();
      g.moveTo(x, -5);
      g.quadraticCurveTo(x + toe, -8, x + toe * 1.1, 9);
      g.stroke();
    }
  }
}
