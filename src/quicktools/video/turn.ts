/** Which way round a video is shown: turned first, and mirrored as it then stands. */
export interface Turned {
  /** Degrees clockwise, never brought back to a circle, so that the preview turns the short way. */
  angle: number;
  flipH: boolean;
  flipV: boolean;
}

export type TurnPress = 'left' | 'right' | 'half' | 'flipH' | 'flipV' | 'reset';

export const UPRIGHT: Turned = { angle: 0, flipH: false, flipV: false };

/** What a press makes of what is seen: a mirrored picture has to be turned the other way to go the same way. */
export function turnedBy(now: Turned, press: TurnPress): Turned {
  const { angle, flipH, flipV } = now;
  const way = flipH === flipV ? 1 : -1;
  switch (press) {
    case 'left':
      return { ...now, angle: angle - 90 * way };
    case 'right':
      return { ...now, angle: angle + 90 * way };
    case 'half':
      return { ...now, angle: angle + 180 };
    case 'flipH':
      return { ...now, flipH: !flipH };
    case 'flipV':
      return { ...now, flipV: !flipV };
    case 'reset':
      return UPRIGHT;
  }
}

/** From 0 to 270. */
export const quarterOf = ({ angle }: Turned) => ((angle % 360) + 360) % 360;

export const isOnItsSide = (turned: Turned) => quarterOf(turned) % 180 === 90;

/** Mirrored both ways and turned by half, a picture is as it was. */
export function isAsItWas(turned: Turned): boolean {
  const { flipH, flipV } = turned;
  return flipH === flipV && quarterOf(turned) === (flipH ? 180 : 0);
}
