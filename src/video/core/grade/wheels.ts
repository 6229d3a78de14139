/** Colour wheels: offsets from the middle to shifts of red, green and blue. */
import type { ColourWheels } from '../types';

export type Wheel = 'sh' | 'mid' | 'hi' | 'off';
export type Rgb = [red: number, green: number, blue: number];

const THIRD = 2.0944;

/** How strongly each wheel shifts colour and brightness; also used where its values are shown as numbers. */
export const WHEEL_SCALES: Readonly<Record<Wheel, readonly [colour: number, light: number]>> = {
  sh: [0.12, 0.15],
  mid: [0.35, 0.4],
  hi: [0.3, 0.35],
  off: [0.1, 0.12],
};

export function wheelsActive(wheels: ColourWheels | undefined | null): boolean {
  return Object.values(wheels ?? {}).some((wheel) => wheel && (wheel.x || wheel.y || wheel.l));
}

/** The colour shift of a wheel, whose parts sum to zero, and its brightness. */
export function wheelVector(wheels: ColourWheels | undefined | null, wheel: Wheel): { v: Rgb; l: number } {
  // One whose brightness alone was moved may lack the rest.
  const { x, y, l } = { x: 0, y: 0, l: 0, ...wheels?.[wheel] };
  const radius = Math.min(1, Math.hypot(x, y));
  const angle = Math.atan2(y, x);
  const parts = [0, 1, 2].map((i) => Math.cos(angle - i * THIRD));
  const mean = parts.reduce((sum, part) => sum + part, 0) / 3;
  return { v: parts.map((part) => (part - mean) * radius) as Rgb, l };
}

/** What the pass adds to (shadows, everything) or multiplies by (middle tones, highlights), for each colour. */
export function wheelShift(wheels: ColourWheels | undefined | null, wheel: Wheel): Rgb {
  const { v, l } = wheelVector(wheels, wheel);
  const [colour, light] = WHEEL_SCALES[wheel];
  const neutral = wheel === 'mid' || wheel === 'hi' ? 1 : 0;
  return v.map((part) => neutral + part * colour + l * light) as Rgb;
}
