/*
 * Connects the mixer to the rest of the editor: it describes how a mix is stored, then extends the
 * shared steps for grouping, sound input, mixing and drawing. Each extension receives the step
 * before it as `next` and mostly falls back on it when the project has no mix. The panel itself is
 * imported later, through mixerPanel, while the parts that playing and exports need are imported
 * at once.
 */
import * as v from 'valibot';
import { truePeakDb } from '../../../audio/dsp';
import { later, publish } from '../../../shell';
import {
  isLoudnessSet,
  isPageOpen,
  mix51,
  mixedLater,
  mixGroup,
  moveMix,
  plainNumber,
  SNAPSHOT_KEYS,
  soundInput,
  vDraw,
  videoTools,
  vMixAudio,
} from '../../core';
import { automationAt, writeAutomation } from './automation';
import { followPlaying, mixerBefore } from './live';
import {
  defaultRole,
  ensureMix,
  MIX_ROLES,
  mixInside,
  mixTrackKeys,
  moveRecorded,
  trackKeyOf,
  trackLabel,
  trackStrip,
} from './model';
import { fileInput, mixed, trackGroup } from './rendered';
import { MIXER_PAGE } from './types';

/**
 * Missing, malformed and out-of-range numbers all become 0. They are not clamped: a stored volume
 * of 20 is read as 0, not as 12.
 */
const level = (lowest: number, highest: number) =>
  v.optional(v.fallback(v.pipe(plainNumber, v.minValue(lowest), v.maxValue(highest)), 0), 0);
const flag = v.optional(v.fallback(v.boolean(), false), false);
/**
 * One bad point drops the whole list, and the control then has no recorded moves; the rest of the
 * strip survives.
 */
const moves = (lowest: number, highest: number) => {
  const value = v.pipe(plainNumber, v.minValue(lowest), v.maxValue(highest));
  return v.optional(v.fallback(v.optional(v.array(v.object({ t: plainNumber, v: value }))), undefined));
};
const role = v.picklist(MIX_ROLES.map(([key]) => key));

const strip = v.object({
  vol: level(-100, 12),
  pan: level(-1, 1),
  solo: flag,
  role: v.optional(v.fallback(v.union([role, v.literal('')]), ''), ''),
  lo: level(-12, 12),
  mid: level(-12, 12),
  hi: level(-12, 12),
  comp: level(0, 1),
  av: moves(-100, 12),
  ap: moves(-1, 1),
});

const mix = v.object({
  t: v.optional(v.record(v.string(), strip), {}),
  bus: v.optional(v.object({ dia: level(-100, 12), mus: level(-100, 12), sfx: level(-100, 12) }), {}),
  master: level(-100, 12),
  limit: flag,
  target: v.optional(v.string()),
});

const mixerPanel = later(
  () => import('./panel'),
  ({ installPanel }) => installPanel(),
);

export function installMixer(): void {
  SNAPSHOT_KEYS.add({ id: 'mix', initial: () => undefined, schema: v.optional(mix) });
  // Undefined stands for a project without a mix, which the extensions below test for.
  mixGroup.extend('mixer', (next) => (item, project) => {
    return project.mix ? trackGroup(trackKeyOf(item, project), project) : next(item, project);
  });
  soundInput.extend('mixer', (next) => (context, destination, item, from, to, project) => {
    const output = next(context, destination, item, from, to, project);
    const key = trackKeyOf(item, project);
    // While playing, sound goes through the live mixer even when the project has no mix yet. Other
    // contexts render files, and there the plain output is enough without one.
    if (context instanceof AudioContext) return mixerBefore(output).inputOf(key, project);
    return project.mix ? fileInput(context, output, key, from, to, project) : output;
  });
  vMixAudio.extend('mixer', mixed);
  mixedLater.extend('mixer', (next) => (part, began) => mixInside(next(part, began), began));
  moveMix.extend('mixer', (next) => (after, project) => {
    // The earlier steps run first, and the recorded moves follow with the same `after`.
    next(after, project);
    moveRecorded(after, project);
  });
  mix51.provide(mixerPanel.fn('mixForSix'));
  isLoudnessSet.extend('mixer', (next) => (project) => {
    // The limiter and a target are needed together; with either missing, the earlier answer holds.
    return Boolean(project.mix?.limit && project.mix.target) || next(project);
  });
  // Drawing comes first, then the mixer catches up with the project, on each draw.
  vDraw.extend('mixer', (next) => () => {
    next();
    followPlaying();
  });
  videoTools.add({
    id: 'vMixer',
    place: 'add',
    order: 630,
    menu: 'uxmSound',
    icon: 'fx_eq',
    label: 'Mixer',
    title: 'Mixer: levels, EQ, buses, loudness, stems',
    press: mixerPanel.fn('openMixer'),
    pressed: () => isPageOpen(MIXER_PAGE),
    dock: [610, 'Mixer'],
  });
  publish('__velmoran', {
    ensureMix,
    defaultRole,
    mixTrackKeys,
    trackKeyOf,
    trackLabel,
    trackStrip,
    automationAt,
    writeAutomation,
    truePeakDb,
    openMixer: mixerPanel.fn('openMixer'),
    measureLoudness: mixerPanel.fn('measureLoudness'),
    exportStems: mixerPanel.fn('exportStems'),
    mixRoles: mixerPanel.fn('mixRoles'),
    mix51,
  });
}
