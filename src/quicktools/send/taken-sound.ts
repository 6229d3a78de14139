/** The last sound that was taken out of a video to be changed in the audio editor. It is known the next day, too. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../shell';
import type { SentSound } from './types';

const KEY = 'velmoran.takensound';

const Taken = v.object({
  /** The projects of both editors. */
  clip: v.string(),
  video: v.string(),
  // Earlier releases didn't note these.
  seconds: v.optional(v.number(), 0),
  heard: v.optional(v.array(v.union([v.number(), v.string()]))),
});

export type TakenSound = v.InferOutput<typeof Taken>;

const VIDEO_SOUND_KEY = /^video:(.+):sound$/;

export const takenSound = () => readSetting(KEY, v.nullable(Taken), null);

/** Called with everything that the audio editor gets, and the project that it is there. */
export function noteTakenSound({ key, ch, sr, heard }: SentSound, clip: string): void {
  const video = VIDEO_SOUND_KEY.exec(key)?.[1];
  if (video) writeSetting(KEY, { clip, video, seconds: (ch[0]?.length ?? 0) / sr, heard });
}
