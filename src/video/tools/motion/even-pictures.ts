/** A clip's pictures at even times, however unevenly it was filmed. */
import { Failure } from '../../../shell';
import { type FrameImage, openFrameSource, type TimelineClip } from '../../core';

export interface EvenPicture extends FrameImage {
  /** It is the one before, which shows on. */
  again: boolean;
}

/** So many of them, from the clip's first moment in its source on. Each is good until the next one is asked for. */
export async function* evenPictures(
  clip: TimelineClip,
  rate: number,
  count: number,
): AsyncGenerator<EvenPicture, void, undefined> {
  const source = await openFrameSource({ ...clip, rev: false });
  if (!source) throw new Failure('video');
  try {
    // From the middle of one picture to the middle of the next: rounded times then do no harm.
    const { since = clip.in } = (await source.at(clip.in)) ?? {};
    const into = clip.in - since;
    const start = (into > 0 && into < 1 / rate ? since : clip.in) + 0.5 / rate;
    let last: number | undefined;
    for (let n = 0; n < count; n++) {
      const picture = await source.at(start + n / rate);
      if (!picture) throw new Failure('video');
      yield { ...picture, again: picture.since !== undefined && picture.since === last };
      last = picture.since;
    }
  } finally {
    source.close();
  }
}
