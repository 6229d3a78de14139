/** Sounds that were taken out of videos to be changed elsewhere: all that holds them by now, and the next day, too. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../shell';

const KEY = 'velmoran.takensound';
/** Older ones have come back, or never will. */
const MOST = 50;

const Taken = v.object({
  /** The video's project. */
  video: v.string(),
  // Earlier releases didn't note these.
  /** When it was taken: what has come of that begins and ends together. */
  at: v.optional(v.number()),
  /** How long the video was. */
  seconds: v.optional(v.number(), 0),
  /** How long its sound is since it was mixed: music may go on behind the video. */
  mixed: v.optional(v.number()),
  /** How long its main track was, and what it showed. */
  film: v.fallback(v.optional(v.object({ seconds: v.number(), sign: v.number() })), undefined),
  /** The media that it was mixed from. */
  heard: v.optional(v.array(v.union([v.number(), v.string()]))),
});

export type TakenSound = v.InferOutput<typeof Taken>;

/** Earlier releases knew one clip of the audio editor. */
const OneClip = v.pipe(
  v.object({ clip: v.string(), ...Taken.entries }),
  v.transform(({ clip, ...taken }) => ({ [`audio:${clip}`]: taken })),
);

const readAll = () => readSetting(KEY, v.union([OneClip, v.record(v.string(), Taken)]), {});

/** What the sound with that key is, or holds, of a video. */
export const takenSound = (key = ''): TakenSound | undefined => readAll()[key];

/** That key stands for it from now on, too. */
export function noteTakenSound(taken: TakenSound | undefined, key: string): void {
  if (!taken) return;
  const { [key]: _, ...others } = readAll();
  const kept = Object.entries(others).slice(1 - MOST);
  writeSetting(KEY, { ...Object.fromEntries(kept), [key]: taken });
}
