/** The clip maker's work lies in the browser, with its video, and comes back at the next visit. */
import * as v from 'valibot';
import { autosave, dropLastMoment, keepLastMoment, lastMomentOf, Store, withBusy } from '../../shell';
import { importMedia, type MediaId } from '../../video/core';
import { CK } from './state';
import type { ClipAnalysis, ClipMaker, ClipRecord } from './types';

const KEY = 'clips';
/** Larger files would fill the browser's store. */
const LARGEST = 2e9;

/** All that is edited: small enough for a setting, too. */
function edited() {
  const { clips, opts, nextId, sel } = CK;
  return { clips: clips.map(({ thumb, ...clip }) => clip), opts, nextId, sel };
}

/** Writes that the store hasn't ended yet. */
let writing = 0;

async function save(): Promise<void> {
  const { media, an } = CK;
  writing++;
  try {
    if (!media || media.file.size > LARGEST) {
      // What lay there before would come back in place of this one.
      await Store.put(KEY, null, { quiet: true });
      return;
    }
    // The very same file each time: the store knows it and writes it once.
    const record = { file: media.file, id: media.id, name: media.name, an, ...edited() };
    await Store.put(KEY, record, { quiet: true });
    if (!saving.isDue()) dropLastMoment(KEY, String(media.id));
  } finally {
    writing--;
  }
}

/** A video that is still being looked through has nothing to be kept yet. */
const saving = autosave(save, () => CK.media !== null && CK.an === null);

export const ckSaveSoon = saving.soon;

/** The page may be closing, before the store is through: a setting is kept at once. */
export function saveNow(): void {
  const id = CK.an && CK.media ? String(CK.media.id) : null;
  if (id && (saving.isDue() || writing > 0)) keepLastMoment(KEY, id, [id], edited());
  saving.now();
}

// ---------------------------------------------------------------- Coming back

/** Centres of faces are no numbers where there is no face. */
const series = v.array(v.custom<number>((value) => typeof value === 'number'));
const Words = v.array(v.looseObject({ w: v.string(), s: v.number(), e: v.number() }));

const Analysis = v.looseObject({
  dur: v.number(),
  rate: v.number(),
  w: v.number(),
  h: v.number(),
  db: v.instance(Float32Array),
  S: v.looseObject({
    t: series,
    diff: series,
    motion: series,
    motX: series,
    motM: series,
    skinX: series,
    skinM: series,
    cuts: series,
  }),
  cuts: series,
  faces: v.optional(v.looseObject({ t: series, x: series, m: series })),
  words: v.fallback(v.nullable(Words), null),
  speechTried: v.fallback(v.boolean(), false),
  timing: v.fallback(v.looseObject({}), {}),
});

const text = v.fallback(v.string(), '');
const Clip = v.looseObject({
  id: v.number(),
  s: v.number(),
  e: v.number(),
  score: v.fallback(v.number(), 0),
  reasons: v.fallback(v.array(v.string()), []),
  title: text,
  post: v.fallback(v.optional(v.looseObject({ title: text, hook: text, tags: text })), undefined),
  f: v.fallback(v.optional(v.record(v.string(), v.number())), undefined),
});

const given = CK.opts;
const Options = v.object({
  len: v.fallback(v.picklist(['auto', 'short', 'mid', 'long']), given.len),
  n: v.fallback(v.picklist(['auto', '3', '5', '8', '10']), given.n),
  fmt: v.fallback(v.picklist(['9:16', '1:1', '4:5', '16:9', 'keep']), given.fmt),
  caps: v.fallback(v.picklist(['words', 'lines', 'none']), given.caps),
  cst: v.fallback(v.picklist(['outline', 'box', 'neon']), given.cst),
  hl: v.fallback(v.pipe(v.string(), v.hexColor()), given.hl),
  reframe: v.fallback(v.picklist(['auto', 'center']), given.reframe),
  title: v.fallback(v.boolean(), given.title),
  speech: v.fallback(v.boolean(), given.speech),
});

const Saved = v.looseObject({
  file: v.instance(Blob),
  id: v.fallback(v.pipe(v.string(), v.startsWith('ck')), () => `ck${Date.now()}`),
  name: text,
  an: v.fallback(v.nullable(Analysis), null),
  clips: v.fallback(v.array(v.unknown()), []),
  opts: v.fallback(Options, { ...given }),
  nextId: v.fallback(v.number(), 1),
  sel: v.fallback(v.nullable(v.number()), null),
});

/** Brings back what was open at the last visit; once, and only while nothing else is open. Answers whether it did. */
export async function ckRestore(): Promise<boolean> {
  if (CK.loaded || CK.src) return false;
  CK.loaded = true;
  const stored = (await Store.get(KEY).catch(() => null)) as { id?: unknown } | null | undefined;
  const known = String(stored?.id);
  const read = v.safeParse(Saved, stored && { ...stored, ...lastMomentOf(KEY, known, known) });
  if (!read.success || read.output.file.size === 0) return false;
  const { file: kept, id, name, an, clips, opts, nextId, sel } = read.output;
  const file = kept instanceof File ? kept : new File([kept], 'video.mp4', { type: kept.type });
  try {
    const media = await withBusy('Restoring your clips', () => importMedia(file, id as MediaId));
    Object.assign(media, { hiddenInBin: true, name: name || media.name });
    const whole = clips.filter((clip) => v.is(Clip, clip)).map((clip) => v.parse(Clip, clip) as ClipRecord);
    const back: Partial<ClipMaker> = {
      src: media.id,
      media,
      an: an as ClipAnalysis | null,
      clips: whole,
      opts,
      nextId: Math.max(nextId, ...whole.map((clip) => clip.id + 1)),
      sel: whole.some((clip) => clip.id === sel) ? sel : null,
    };
    Object.assign(CK, back);
    return true;
  } catch {
    // Its file can't be read any more: the empty screen says how to begin.
    return false;
  }
}
