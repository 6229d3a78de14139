/** Somebody for the camera, as ffmpeg draws them. */

/** Ellipses by centre, radii and colour, measured in half heads. The last one is on top. */
const PERSON = [
  [0, 2.55, 1.5, 1.1, '3c5082'],
  [0, 1.15, 0.38, 0.6, 'cd9b7d'],
  [0, -0.18, 0.93, 1.12, '3e2a1e'],
  [0, 0.1, 0.78, 1.02, 'e1af91'],
  ...[-0.32, 0.32].flatMap((eye) => [
    [eye, -0.28, 0.2, 0.045, '463023'] as const,
    [eye, -0.05, 0.17, 0.085, 'ffffff'] as const,
    [eye, -0.05, 0.075, 0.08, '2d1e14'] as const,
  ]),
  [0, 0.46, 0.14, 0.06, 'b4785f'],
  [0, 0.72, 0.28, 0.075, 'af4646'],
] as const;

/**
 * Red, green and blue for the filter "geq": a person before a grey wall, the nose where both places are 0. Nothing but the
 * eyes is white.
 */
export function person(across: string, down: string, size: number): [r: string, g: string, b: string] {
  const colour = (channel: number) =>
    PERSON.reduce((below, [x, y, wide, high, hex]) => {
      const part = (place: string, centre: number, radius: number) =>
        `(${place}-${(centre * size).toFixed(1)})/${(radius * size).toFixed(1)}`;
      const inside = `lt(hypot(${part(across, x, wide)},${part(down, y, high)}),1)`;
      return `if(${inside},${Number.parseInt(hex.slice(2 * channel, 2 * channel + 2), 16)},${below})`;
    }, '150');
  return [colour(0), colour(1), colour(2)];
}
