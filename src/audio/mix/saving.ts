/** Keeps the mix in the store, so that it is there at the next visit. */
import * as v from 'valibot';
import { currentView, listen, Store, showToast } from '../../shell';
import type { Channels } from '../dsp';
import { catchUpMix, mixReady, mxLoad, renderMixRows, saveMixSoon } from './operations';
import { isMixPlaying } from './playback';
import { DUCK_DB, type MixTrack, MX } from './state';
import { mixZoomFit } from './timeline';
import { addTrack, withTrim } from './tracks';

const KEY = 'mix';
const QUIET_MS = 1200;

type SavedTrack = Omit<MixTrack, 'id' | 'len' | 'envShow'>;

export interface MixSnapshot {
  sr: number;
  duck: boolean;
  duckDb: number;
  groups: typeof MX.groups;
  tracks: SavedTrack[];
}

function savedTrack(track: MixTrack): SavedTrack {
  const { id, len, envShow, ...kept } = track;
  return { ...kept, fx: track.fx && { ...track.fx }, takes: track.takes && withTrim(track) };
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

const number = (fallback: number) => v.fallback(v.pipe(v.number(), v.finite()), fallback);
const flag = v.fallback(v.boolean(), false);
const channels = v.pipe(v.array(v.instance(Float32Array)), v.minLength(1));
const groupSchema = v.object({ gain: number(0), mute: flag });

const trackSchema = v.object({
  name: v.fallback(v.string(), 'Track'),
  ch: channels,
  in: number(0),
  out: number(0),
  offset: number(0),
  gain: number(0),
  pan: number(0),
  mute: flag,
  solo: flag,
  fin: number(0),
  fout: number(0),
  voice: flag,
  color: v.optional(v.pipe(v.string(), v.regex(/^#[0-9a-f]{6}$/i))),
  env: v.fallback(v.nullable(v.array(v.tuple([v.number(), v.number()]))), null),
  rec: flag,
  takes: v.fallback(v.nullable(v.array(v.object({ ch: channels, in: v.number(), out: v.number() }))), null),
  take: number(0),
  fx: v.fallback(
    v.nullable(
      v.partial(
        v.object({
          hp: v.boolean(),
          lo: v.number(),
          mid: v.number(),
          hi: v.number(),
          comp: v.number(),
          rev: v.number(),
          dly: v.number(),
        }),
      ),
    ),
    null,
  ),
  group: v.fallback(v.picklist([0, 1, 2, 3]), 0),
  from: v.fallback(v.nullable(v.object({ key: v.string(), src: v.string(), name: v.string() })), null),
});

const mixSchema = v.object({
  sr: v.pipe(v.number(), v.minValue(1)),
  duck: flag,
  duckDb: number(DUCK_DB),
  groups: v.fallback(v.optional(v.object({ 1: groupSchema, 2: groupSchema, 3: groupSchema })), undefined),
  tracks: v.array(v.unknown()),
});

/** Puts a stored mix into the empty mixer. Anything else than a mix with tracks changes nothing. */
export async function restoreMix(stored: unknown): Promise<void> {
  const read = v.safeParse(mixSchema, stored);
  if (!read.success) return;
  const tracks = read.output.tracks.flatMap((track) => {
    const saved = v.safeParse(trackSchema, track);
    return saved.success ? [saved.output] : [];
  });
  if (tracks.length === 0) return;
  const { sr, duck, duckDb, groups } = read.output;
  MX.sr = sr;
  MX.duck = duck;
  MX.duckDb = duckDb || DUCK_DB;
  if (groups) MX.groups = groups;
  for (const { ch, name, ...options } of tracks) {
    // Take and track are one sound: held once.
    const used = options.takes?.[options.take]?.ch ?? ch;
    await addTrack(used, sr, name, options);
  }
  renderMixRows();
  mixZoomFit();
}

let timer: ReturnType<typeof setTimeout> | undefined;
/** Changes so far, and how many of them are in the store. */
let changes = 0;
let saved = 0;
/** Sounds that rest in the store. A new one takes a while to be written, everything else a moment. */
const stored = new WeakSet<Channels>();

function noteStored(tracks: readonly Pick<MixTrack, 'ch'>[]): void {
  for (const { ch } of tracks) stored.add(ch);
}

/** Forgets a save that is still to come. */
export function cancelMixSave(): void {
  clearTimeout(timer);
  timer = undefined;
}

/** Writes what there is now. The store tells the user when it can't. */
async function saveMix(): Promise<void> {
  cancelMixSave();
  const upTo = changes;
  const snapshot = mixSnapshot();
  try {
    await Store.put(KEY, snapshot);
    saved = Math.max(saved, upTo);
    noteStored(snapshot.tracks);
    otherTabs?.postMessage(null);
  } catch {
    // Still unsaved, which counts when the page closes.
  }
}

export function deleteSavedMix(): void {
  cancelMixSave();
  saved = changes;
  Store.del(KEY)
    .then(() => otherTabs?.postMessage(null))
    .catch(() => {});
}

/** What waits for its quiet moment is written now, since the page may be closing. */
function saveAtOnce(): void {
  if (timer !== undefined && MX.loaded) void saveMix();
}

async function loadSavedMix(): Promise<void> {
  try {
    const found = await Store.get(KEY);
    if (MX.tracks.length > 0) return;
    await restoreMix(found);
    noteStored(MX.tracks);
  } finally {
    MX.loaded = true;
  }
}

/** Tabs tell each other when they have written the mix. */
let otherTabs: BroadcastChannel | null = null;
let changedElsewhere = false;

async function showOtherMix(): Promise<void> {
  const found = await Store.get(KEY);
  const { tracks, sr } = MX;
  MX.tracks = [];
  await restoreMix(found);
  noteStored(MX.tracks);
  renderMixRows();
  if (tracks.length === 0) return;
  showToast('This is the mix as you left it in another tab', '', {
    label: 'Undo',
    fn: () => {
      Object.assign(MX, { tracks, sr });
      renderMixRows();
      saveMixSoon();
    },
  });
}

export function installMixSaving(): void {
  let loading: Promise<void> | null = null;
  mxLoad.provide(() => {
    loading ??= loadSavedMix().catch((error) => {
      loading = null;
      throw error;
    });
    return loading;
  });
  let catchingUp: Promise<void> | null = null;
  catchUpMix.provide(async () => {
    // What was changed here meanwhile stands, and what plays isn't cut off.
    if (changedElsewhere && saved === changes && !isMixPlaying()) {
      changedElsewhere = false;
      catchingUp = showOtherMix().catch(() => {});
    }
    await catchingUp;
  });
  otherTabs = new BroadcastChannel('velmoran-mix');
  listen(otherTabs, 'message', () => {
    changedElsewhere = MX.loaded;
  });
  listen(window, 'focus', () => {
    if (changedElsewhere && currentView() === 'mix') void mixReady();
  });
  saveMixSoon.provide(() => {
    changes++;
    clearTimeout(timer);
    // Nothing takes the place of a mix that hasn't been read yet.
    timer = setTimeout(() => void mixReady().then(saveMix), QUIET_MS);
  });
  listen(document, 'visibilitychange', () => {
    if (document.hidden) saveAtOnce();
  });
  listen(window, 'beforeunload', (event) => {
    saveAtOnce();
    if (saved < changes && MX.tracks.some(({ ch }) => !stored.has(ch))) event.preventDefault();
  });
}
