/**
 * What is kept with a project, and what it may hold. A project may come from a file of anybody's making: every field is
 * read through its schema, and a file brings in nothing that no row knows.
 */
import * as v from 'valibot';
import { type Row, table } from '../../../shell';
import { isAspect } from '../frame-size';
import { FRAME_RATES } from '../time/timecode';
import type { Aspect, ItemKind, SeriesId, VideoProject } from '../types';
import {
  defaultAudioFx,
  defaultEffects,
  defaultGrade,
  defaultKey,
  defaultMask,
  defaultTextXf,
  noCrop,
} from '../vx';

// ---------------------------------------------------------------- For schemas

/** No number of a video comes near this; what lies beyond would stop the editor that draws it. */
const MOST = 1e9;
export const plainNumber = v.pipe(v.number(), v.minValue(-MOST), v.maxValue(MOST));
export const plainSize = v.pipe(plainNumber, v.minValue(0));
export const plainColour = v.pipe(v.string(), v.regex(/^(#[0-9a-f]{3,8}|(rgb|hsl)a?\([\d\s.,%/]+\))$/i));
/** It becomes a part of file names. */
export const mediaId = v.union([
  v.pipe(v.number(), v.safeInteger(), v.minValue(0)),
  v.pipe(v.string(), v.regex(/^ck[^/\\]*$/)),
]);

/** A long row of numbers, beside the items or, in older projects, in its place. */
export const series = v.union([
  v.custom<SeriesId>((id) => typeof id === 'string' && /^s-[0-9a-f]{32}$/.test(id)),
  v.array(plainNumber),
]);
export const timedWord = v.object({ w: v.string(), s: plainNumber, e: plainNumber });

/** For a record of numbers, texts and switches: a value of another type than the default gives way to that. */
export function likeDefaults(defaults: object): v.ObjectEntries {
  const entries = Object.entries(defaults).map(([key, standard]) => {
    const schema =
      typeof standard === 'number' ? plainNumber : typeof standard === 'string' ? v.string() : v.boolean();
    return [key, v.optional(v.fallback(schema as v.GenericSchema, standard))];
  });
  return Object.fromEntries(entries) as v.ObjectEntries;
}

// ---------------------------------------------------------------- Fields of the project

/** A field that is undone together with the timeline and saved with the project. */
export type SnapshotKey = {
  [K in keyof VideoProject]-?: Row & {
    readonly id: K;
    /** What the field holds in a new project, and when it can't be read. */
    initial(): VideoProject[K];
  } & (
      | { readonly schema: v.GenericSchema<unknown, VideoProject[K]> }
      /** Items of this kind, with the fields that `itemFields` lists. */
      | { readonly items: ItemKind }
    );
}[keyof VideoProject];

const time = v.nullable(plainNumber);

/** Rooms add the fields that they want undone and saved. */
export const SNAPSHOT_KEYS = table<SnapshotKey>('SNAPSHOT_KEYS', [
  { id: 'v1', initial: () => [], items: 'v1' },
  { id: 'ovl', initial: () => [], items: 'ovl' },
  { id: 'texts', initial: () => [], items: 'text' },
  { id: 'audio', initial: () => [], items: 'audio' },
  { id: 'markers', initial: () => [], schema: v.array(plainSize) },
  { id: 'chapters', initial: () => ({}), schema: v.record(v.string(), v.string()) },
  { id: 'aspect', initial: () => '16:9', schema: v.custom<Aspect>(isAspect) },
  { id: 'bg', initial: () => '#000000', schema: plainColour },
  { id: 'tracks', initial: () => ({}), schema: v.record(v.string(), v.boolean()) },
  { id: 'inPt', initial: () => null, schema: time },
  { id: 'outPt', initial: () => null, schema: time },
  { id: 'fps', initial: () => undefined, schema: v.optional(v.picklist(FRAME_RATES.map(([rate]) => rate))) },
  { id: 'legal', initial: () => false, schema: v.boolean() },
]);

// ---------------------------------------------------------------- Fields of items and media

/** A field that an item or a media record may have. One whose value doesn't fit is left out. */
export interface SavedField extends Row {
  readonly schema: v.GenericSchema;
  /** Stays in this browser: project files bring in none. */
  readonly onlyStored?: boolean;
}

const flag = v.boolean();
const text = v.string();
const xf = v.object({
  ...likeDefaults(defaultTextXf()),
  crop: v.optional(v.fallback(v.object(likeDefaults(noCrop())), () => ({ ...noCrop() }))),
});
const textLook = v.object({
  size: v.picklist(['s', 'm', 'l', 'xl']),
  xf: v.object(likeDefaults(defaultTextXf())),
});
const keyframe = v.object({
  t: plainNumber,
  v: plainNumber,
  e: v.optional(text),
  part: v.optional(v.tuple([plainNumber, plainNumber])),
});
const keyframes = v.record(text, v.array(keyframe));
const framing = v.object({
  aspect: v.custom<Aspect>(isAspect),
  fit: text,
  xf: v.object(likeDefaults({ x: 0, y: 0, scale: 1 })),
  kf: keyframes,
});
const points = v.record(text, v.array(v.tuple([plainNumber, plainNumber])));
const offsets = v.record(text, v.object(likeDefaults({ x: 0, y: 0, l: 0 })));
/** Tone curves and colour wheels, where a correction has them. */
export const curvesAndWheels = {
  curves: v.optional(v.fallback(v.optional(points), undefined)),
  wheels: v.optional(v.fallback(v.optional(offsets), undefined)),
};
const grade = v.object({
  ...likeDefaults(defaultGrade()),
  lut: v.optional(v.fallback(v.nullable(text), null)),
  ...curvesAndWheels,
});

const lane = v.pipe(plainNumber, v.integer(), v.minValue(0), v.maxValue(999));
const place = { start: plainNumber, length: plainSize, lane };

const FIELDS: Readonly<Record<string, v.GenericSchema>> = {
  mediaId,
  in: plainNumber,
  out: plainNumber,
  start: plainNumber,
  dur: plainNumber,
  lane,
  speed: v.pipe(plainNumber, v.minValue(0.01), v.maxValue(100)),
  ramp: v.object({ a: plainNumber, b: plainNumber, c: plainNumber }),
  rev: flag,
  mute: flag,
  fit: text,
  xf,
  kf: keyframes,
  framed: v.array(framing),
  turn: plainNumber,
  flipH: flag,
  flipV: flag,
  fx: grade,
  key: v.object(likeDefaults(defaultKey())),
  efx: v.object(likeDefaults(defaultEffects())),
  mask: v.object(likeDefaults(defaultMask())),
  blend: text,
  stab: v.object({
    on: flag,
    t0: plainNumber,
    fps: plainNumber,
    dx: series,
    dy: series,
    zoom: v.optional(plainNumber),
  }),
  tr: v.object({ type: text, dur: plainNumber }),
  lent: v.object({ by: plainSize, out: plainNumber }),
  gaveWay: v.object({ own: v.object({ ...place, lasts: plainSize }), now: v.object(place) }),
  adj: flag,
  inStep: flag,
  volume: plainNumber,
  fadeIn: plainNumber,
  fadeOut: plainNumber,
  afx: v.object(likeDefaults(defaultAudioFx())),
  eq: v.object({ lo: plainNumber, mid: plainNumber, hi: plainNumber }),
  comp: plainNumber,
  vk: v.array(v.object({ t: plainNumber, v: plainNumber })),
  text,
  font: text,
  weight: plainNumber,
  size: text,
  color: plainColour,
  boxColor: plainColour,
  bar: plainColour,
  outline: plainColour,
  hl: plainColour,
  kwc: v.nullable(plainColour),
  style: text,
  pos: text,
  align: text,
  anim: text,
  arranged: v.object({ aspect: v.custom<Aspect>(isAspect), look: textLook, now: textLook }),
  cut: v.object({ anim: text, before: plainSize, after: plainSize }),
  upper: flag,
  cap: flag,
  words: v.array(timedWord),
  shape: text,
  sw: plainSize,
  sh: plainSize,
  fill: flag,
  radius: plainSize,
  sticker: flag,
  link: plainNumber,
  duck: flag,
  duckDb: plainNumber,
  voice: flag,
  autoFade: flag,
  beats: v.object({ bpm: v.pipe(plainNumber, v.minValue(1)), beat0: plainNumber }),
  beatSnap: flag,
  brand: v.picklist(['intro', 'outro', 'logo']),
  until: plainSize,
  broll: flag,
  autoMusic: flag,
  sfx: flag,
};

/** Fields of timeline items, whatever their kind. Rooms add their own. */
export const itemFields = table<SavedField>(
  'itemFields',
  Object.entries(FIELDS).map(([id, schema]) => ({ id, schema })),
);

/** What rooms attach to media records: stored with the project, and packed into its file as JSON. */
export const mediaFields = table<SavedField>('mediaFields', [{ id: 'libId', schema: text }]);
