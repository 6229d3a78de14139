/** The mix as a record: what a project keeps of it, and how it comes back. */
import * as v from 'valibot';
import { clamp, Failure } from '../../shell';
import { PLAYED_RATES } from '../dsp';
import { type ClipPart, clipPart, noteClipPart } from './clip-parts';
import { forgetMixSteps } from './history';
import { renderMixRows } from './operations';
import { silenceMix } from './playback';
import { DUCK_DB, type MixTrack, MX, newGroups, type TrackTake } from './state';
import { mixZoomFit } from './timeline';
import { newTrack, withTrim } from './tracks';

interface SavedSound {
  clip?: ClipPart | undefined;
}

type SavedTrack = Omit<MixTrack, 'id' | 'len' | 'envShow' | 'color' | 'takes'> &
  SavedSound & { color?: string; takes: readonly (TrackTake & SavedSound)[] | null };

export interface MixSnapshot {
  sr: number;
  duck: boolean;
  duckDb: number;
  groups: typeof MX.groups;
  tracks: SavedTrack[];
}

function savedTrack(track: MixTrack): SavedTrack {
  const { id, len, envShow, ...kept } = track;
  const takes = track.takes && withTrim(track).map((take) => ({ ...take, clip: clipPart(take.ch) }));
  return { ...kept, clip: clipPart(track.ch), fx: track.fx && { ...track.fx }, takes };
}

/** The mix as it is stored. It holds the very channels that the mixer uses, which are never changed. */
export function mixSnapshot(): MixSnapshot {
  return {
    sr: MX.sr,
    duck: MX.duck,
    duckDb: MX.duckDb,
    groups: structuredClone(MX.groups),
    tracks: MX.tracks.map(savedTrack),
  };
}

/** A file may come from anybody: nothing in it makes a track louder than the sliders can. */
const within = (low: number, high: number) =>
  v.pipe(
    v.number(),
    v.finite(),
    v.transform((value) => clamp(value, low, high)),
  );
const position = within(0, Number.MAX_SAFE_INTEGER);
const decibels = within(-100, 12);
const share = within(0, 1);
const flag = v.fallback(v.boolean(), false);
const channels = v.pipe(
  v.array(v.pipe(v.instance(Float32Array), v.minLength(1))),
  v.minLength(1),
  v.check((ch) => ch.every(({ length }) => length === ch[0]?.length)),
);
const clip = v.fallback(
  v.optional(v.object({ key: v.string(), sign: v.string(), a: position, b: position })),
  undefined,
);
const groupSchema = v.object({ gain: v.fallback(decibels, 0), mute: flag });

const trackSchema = v.object({
  name: v.fallback(v.string(), 'Track'),
  ch: channels,
  clip,
  in: v.fallback(position, 0),
  out: v.fallback(position, 0),
  offset: v.fallback(position, 0),
  gain: v.fallback(decibels, 0),
  pan: v.fallback(within(-1, 1), 0),
  mute: flag,
  solo: flag,
  fin: v.fallback(position, 0),
  fout: v.fallback(position, 0),
  voice: flag,
  color: v.fallback(v.optional(v.pipe(v.string(), v.regex(/^#[0-9a-f]{6}$/i))), undefined),
  env: v.fallback(v.nullable(v.array(v.tuple([position, decibels]))), null),
  rec: flag,
  takes: v.fallback(v.nullable(v.array(v.object({ ch: channels, clip, in: position, out: position }))), null),
  take: v.fallback(position, 0),
  fx: v.fallback(
    v.nullable(
      v.partial(
        v.object({
          hp: v.boolean(),
          lo: decibels,
          mid: decibels,
          hi: decibels,
          comp: share,
          rev: share,
          dly: share,
        }),
      ),
    ),
    null,
  ),
  group: v.fallback(v.picklist([0, 1, 2, 3]), 0),
  credits: v.fallback(v.optional(v.array(v.string())), undefined),
  from: v.fallback(v.nullable(v.object({ key: v.string(), src: v.string(), name: v.string() })), null),
});

const mixSchema = v.object({
  sr: v.pipe(v.number(), v.minValue(1), v.maxValue(PLAYED_RATES.highest)),
  duck: flag,
  duckDb: v.fallback(within(0, 100), DUCK_DB),
  groups: v.fallback(v.optional(v.object({ 1: groupSchema, 2: groupSchema, 3: groupSchema })), undefined),
  tracks: v.array(v.unknown()),
});

/** Checks a record from the store or a file. Tracks that can't be read are left out; when that is all of them, it fails. */
export function readMix(stored: unknown): MixSnapshot {
  const { groups, ...mix } = v.parse(mixSchema, stored);
  const tracks = mix.tracks.flatMap((track) => {
    const saved = v.safeParse(trackSchema, track);
    return saved.success ? [saved.output] : [];
  });
  if (tracks.length === 0 && mix.tracks.length > 0) throw new Failure('empty');
  return { ...mix, groups: groups ?? newGroups(), tracks };
}

/** Puts a mix into the mixer, in place of what is there. */
export function restoreMix({ tracks, ...mix }: MixSnapshot): void {
  clearMix();
  Object.assign(MX, mix, { duckDb: mix.duckDb || DUCK_DB });
  for (const { ch, clip, name, ...options } of tracks) {
    for (const take of options.takes ?? []) noteClipPart(take.ch, take.clip);
    // Take and track are one sound: held once.
    const track = newTrack(options.takes?.[options.take]?.ch ?? ch, name, options);
    noteClipPart(track.ch, clip);
  }
  forgetMixSteps();
  renderMixRows();
  mixZoomFit();
}

/** Empties the mixer, and lets it begin as at first; its rate stays. */
export function clearMix(): void {
  silenceMix();
  Object.assign(MX, { tracks: [], cursor: 0, duck: false, duckDb: DUCK_DB, groups: newGroups() });
  forgetMixSteps();
  renderMixRows();
}
