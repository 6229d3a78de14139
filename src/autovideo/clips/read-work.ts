/** What the store holds of the clip maker's work, brought into shape. What is damaged is left out. */
import * as v from 'valibot';
import type { MediaId } from '../../video/core';
import { CK } from './state';
import type { ClipAnalysis, ClipMaker, ClipRecord } from './types';

/** Centres of faces are no numbers where there is no face. */
const series = v.array(v.custom<number>((value) => typeof value === 'number'));
/**
 * One word of the wrong type fails the whole list. The fallback of `words` below then gives null,
 * so the analysis stays usable without its transcript.
 */
const Words = v.array(v.looseObject({ w: v.string(), s: v.number(), e: v.number() }));

/**
 * Fields without a fallback are required: if one is missing or has the wrong type, the analysis as
 * a whole fails and `Saved` holds null in its place.
 */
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
  // Older versions kept a code of one word, which nobody should read.
  unheard: v.fallback(v.optional(v.pipe(v.string(), v.includes(' '))), undefined),
  timing: v.fallback(v.looseObject({}), {}),
});

const text = v.fallback(v.string(), '');
/**
 * Only `id`, `s` and `e` can make a clip fail; the other listed fields fall back one by one, so a
 * bad score costs the score and not the clip.
 */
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

/**
 * Taken once, when the module loads: the fallbacks below are the options held at that moment, not
 * those in force when a work is read.
 */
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

/**
 * Only `file` is required. Clips stay `unknown` here so that a damaged one can't discard the
 * others; `readWork` checks them one at a time.
 */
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

interface StoredWork {
  file: File;
  id: MediaId;
  name: string;
  work: Pick<ClipMaker, 'an' | 'clips' | 'opts' | 'nextId' | 'sel'>;
}

/** `null` without a film: then there is nothing to go on with. */
export function readWork(stored: unknown): StoredWork | null {
  const read = v.safeParse(Saved, stored);
  if (!read.success || read.output.file.size === 0) return null;
  const { file, id, name, an, opts, nextId, sel } = read.output;
  // `v.is` only sorts out clips that can't be read. The parse after it is still needed, as it
  // returns the clip with its fallbacks filled in.
  const clips = read.output.clips
    .filter((clip) => v.is(Clip, clip))
    .map((clip) => v.parse(Clip, clip) as ClipRecord);
  // `nextId` is lifted above the ids of the kept clips, so a new clip can't reuse one: ids 3 and 7
  // with a stored 5 give 8. A selection that names no kept clip becomes null.
  return {
    file: file instanceof File ? file : new File([file], 'video.mp4', { type: file.type }),
    id: id as MediaId,
    name,
    work: {
      an: an as ClipAnalysis | null,
      clips,
      opts,
      nextId: Math.max(nextId, ...clips.map((clip) => clip.id + 1)),
      sel: clips.some((clip) => clip.id === sel) ? sel : null,
    },
  };
}
