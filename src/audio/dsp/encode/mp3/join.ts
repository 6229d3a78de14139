/**
 * Long sound is encoded in parts, side by side, and the parts are joined without a seam.
 *
 * A frame's data may begin in the frames before it, in room that those left free. So a part can take over from the
 * one before at a frame where that one left at least as much room as the new part has used: then its first data are
 * laid into the old frames, and every frame after that stays as it is. Parts overlap, so that such a frame is found
 * and the encoder has got used to the sound by then.
 */
import { bitsAt, type Mp3Stream } from './frames';

/** Frames that a part runs on beyond the start of the next. */
export const OVERLAP = 64;
/** Frames after which an encoder hears no more of where it began. */
const SETTLE = 8;
/** The last frames of a part know of the silence that follows them. */
const BEFORE_END = 4;

/** How many bytes before its own place a frame's data begin. */
function reaches(frame: Uint8Array, { full }: Mp3Stream): number {
  return bitsAt(frame, 32, full ? 9 : 8);
}

/** The shapes with which the frame's sound fades into the next: they must be those that the next one expects. */
function shapes(frame: Uint8Array, { full, channels }: Mp3Stream): string {
  const start = 32 + (full ? (channels === 1 ? 9 + 5 + 4 : 9 + 3 + 8) : 8 + channels);
  const [size, place] = full ? [59, 33] : [63, 38];
  const last = full ? channels : 0;
  return Array.from({ length: channels }, (_, c) => {
    const at = start + (last + c) * size + place;
    // Without the flag the next bits mean something else.
    return bitsAt(frame, at, 1) === 1 ? bitsAt(frame, at + 1, 3) : 0;
  }).join();
}

/** `starts` are the numbers of the parts' first frames in the whole; null when two parts don't meet anywhere. */
export function joinParts(
  parts: readonly Mp3Stream[],
  starts: readonly number[],
): Uint8Array<ArrayBuffer>[] | null {
  const joined = [...parts[0]!.frames];
  for (let k = 1; k < parts.length; k++) {
    const part = parts[k]!;
    const start = starts[k]!;
    // The part before a short last one has run on to the end.
    if (joined.length >= start + part.frames.length) continue;
    const own = (frame: number) => part.frames[frame - start]!;
    const fits = (frame: number) =>
      reaches(joined[frame]!, part) >= reaches(own(frame), part) &&
      shapes(joined[frame - 1]!, part) === shapes(own(frame - 1), part);
    // As late as possible: by then the new part's encoder has saved up room for loud moments.
    let at = Math.min(start + OVERLAP - BEFORE_END, joined.length - 1, start + part.frames.length - 1);
    while (at >= start + SETTLE && !fits(at)) at--;
    if (at < start + SETTLE) return null;
    let left = reaches(own(at), part);
    for (let frame = at - 1; left > 0; frame--) {
      const bytes = own(frame);
      const count = Math.min(left, bytes.length - part.head);
      joined[frame]!.set(bytes.subarray(bytes.length - count), bytes.length - count);
      left -= count;
    }
    joined.length = at;
    for (let frame = at - start; frame < part.frames.length; frame++) joined.push(part.frames[frame]!);
  }
  return joined;
}
