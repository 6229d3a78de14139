import { clamp } from '../shell';

/**
 * Where the middle of a clip that covers the frame goes, so that this part of its picture is as near to the frame's middle
 * as it can be. `source` and `frame` are their shapes, width by height.
 */
export function centredOn(centre: number, source: number, frame: number): number {
  const wider = source / frame;
  const seen = 1 / wider;
  if (seen >= 1) return 0;
  return (0.5 - clamp(centre, seen / 2, 1 - seen / 2)) * wider;
}
