/** Chance that repeats, colours, and the strokes that fur, feathers and grass are painted with. */

export type Canvas2D = CanvasRenderingContext2D;
export type Rgb = readonly [red: number, green: number, blue: number];

/** Numbers from 0 to 1, the same ones on every run. */
export function chance(seed: number): () => number {
  let state = seed >>> 0;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

export function rgb(hex: string): Rgb {
  return [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)) as unknown as Rgb;
}

export function blend(from: Rgb, to: Rgb, part: number): Rgb {
  const t = Math.max(0, Math.min(1, part));
  return from.map((value, i) => value + (to[i]! - value) * t) as unknown as Rgb;
}

export function ink([red, green, blue]: Rgb, opacity = 1): string {
  return `rgba(${Math.round(red)},${Math.round(green)},${Math.round(blue)},${opacity})`;
}

/** A rough line that never repeats within the picture, about 0 to 1. */
export function rough(seed: number): (x: number, octaves?: number) => number {
  const random = chance(seed);
  const heights = Array.from({ length: 512 }, random);
  const at = (x: number) => {
    const whole = Math.floor(x);
    const part = x - whole;
    const smooth = part * part * (3 - 2 * part);
    return heights[whole & 511]! * (1 - smooth) + heights[(whole + 1) & 511]! * smooth;
  };
  return (x, octaves = 5) => {
    let sum = 0;
    for (let i = 0, size = 0.5; i < octaves; i++, size /= 2) sum += at(x * 2 ** i + i * 37) * size;
    return sum;
  };
}

export function sheet(width: number, height: number): Canvas2D {
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(width);
  canvas.height = Math.ceil(height);
  const g = canvas.getContext('2d');
  if (!g) throw new Error('There is no canvas to paint on.');
  return g;
}

/** A round form, lit like a ball: what a body is built from. */
export interface Form {
  x: number;
  y: number;
  rx: number;
  ry: number;
  /** In radians. */
  turn?: number;
}

export interface Coat {
  /** From the side in shade to the side in light. */
  colours: readonly Rgb[];
  /** Which way the hair lies at a point, in radians. */
  lie(x: number, y: number): number;
  length: number;
  width: number;
  /** Hairs per 100 x 100 pixels. */
  density: number;
  seed: number;
  /** Another coat colour at that point, 0 to 1 of it. */
  patch?(x: number, y: number): readonly [Rgb, number];
}

const LIGHT = { x: -0.42, y: -0.78, z: 0.46 };

/** How much light a form gets at a point of it, 0 to 1; `null` outside. */
function lightOn(form: Form, x: number, y: number): number | null {
  const turn = form.turn ?? 0;
  const dx = x - form.x;
  const dy = y - form.y;
  const across = (dx * Math.cos(turn) + dy * Math.sin(turn)) / form.rx;
  const down = (dy * Math.cos(turn) - dx * Math.sin(turn)) / form.ry;
  const out = across * across + down * down;
  if (out > 1) return null;
  const nx = across * Math.cos(turn) - down * Math.sin(turn);
  const ny = across * Math.sin(turn) + down * Math.cos(turn);
  const lit = nx * LIGHT.x + ny * LIGHT.y + Math.sqrt(1 - out) * LIGHT.z;
  return 0.5 + 0.5 * lit;
}

/** Covers forms with hair, those further back first. */
export function paintCoat(g: Canvas2D, forms: readonly Form[], coat: Coat): void {
  const random = chance(coat.seed);
  g.lineCap = 'round';
  const colourFor = (light: number) => {
    const at = Math.max(0, Math.min(0.999, light)) * (coat.colours.length - 1);
    return blend(coat.colours[Math.floor(at)]!, coat.colours[Math.floor(at) + 1]!, at % 1);
  };
  for (const form of forms) {
    // The ground under the hair, so that nothing shines through.
    g.save();
    g.translate(form.x, form.y);
    g.rotate(form.turn ?? 0);
    g.beginPath();
    g.ellipse(0, 0, form.rx * 0.97, form.ry * 0.97, 0, 0, 7);
    g.fillStyle = ink(colourFor(0.42));
    g.fill();
    g.restore();
    // Broad strokes first, so that no gap between the fine ones shows bare ground.
    paintHairs(g, form, coat, colourFor, random, 0.16, 4.5);
    paintHairs(g, form, coat, colourFor, random, 1, 1);
  }
}

function paintHairs(
  g: Canvas2D,
  form: Form,
  coat: Coat,
  colourFor: (light: number) => Rgb,
  random: () => number,
  density: number,
  thickness: number,
): void {
  const reach = Math.max(form.rx, form.ry);
  const count = Math.round((density * coat.density * (2 * reach) ** 2) / 10_000);
  // From the bottom up: hair higher on a body lies over the hair below it.
  const points = Array.from(
    { length: count },
    () => [form.x + (random() * 2 - 1) * reach, form.y + (random() * 2 - 1) * reach] as const,
  ).sort((a, b) => b[1] - a[1]);
  for (const [x, y] of points) {
    const light = lightOn(form, x, y);
    if (light === null) continue;
    let colour = colourFor(light + (random() - 0.5) * 0.2);
    if (coat.patch) {
      const [other, part] = coat.patch(x, y);
      colour = blend(colour, blend(blend(other, [40, 30, 30], 0.45), other, light * 1.35), part);
    }
    const angle = coat.lie(x, y) + (random() - 0.5) * 0.5;
    const length = coat.length * (0.6 + random() * 0.8);
    g.strokeStyle = ink(colour, 0.85);
    g.lineWidth = coat.width * thickness * (0.6 + random() * 0.8);
    g.beginPath();
    g.moveTo(x, y);
    g.quadraticCurveTo(
      x + Math.cos(angle) * length * 0.5,
      y + Math.sin(angle) * length * 0.5 - length * 0.06,
      x + Math.cos(angle + 0.18) * length,
      y + Math.sin(angle + 0.18) * length,
    );
    g.stroke();
  }
}
