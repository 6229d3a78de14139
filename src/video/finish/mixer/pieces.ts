/** A project's mix in stretches: an hour of stereo is 1.4 GB. Also of single buses, and for six speakers. */
import { type VideoDocument, VX, vMixAudio } from '../../core';
import { MIX_ROLES, mixOf } from './model';
import type { MixRole } from './types';

export const MIX_RATE = 48_000;
const STRETCH_SECONDS = 10;

type Sound = Float32Array[];
export type Stereo = readonly [left: Float32Array, right: Float32Array];

/** The document with all buses silent but these. */
function stemOf(project: VideoDocument, only?: readonly MixRole[]): VideoDocument {
  return only ? { ...project, mix: { ...mixOf(project), only } } : project;
}

/** `vMixAudio` with only these buses; with all of them when none are named. */
export function mixRoles(
  only: readonly MixRole[] | null | undefined,
  rate: number,
  onProgress?: (fraction: number) => void,
  from?: number,
  to?: number,
  project: VideoDocument = VX,
): Promise<[Float32Array, Float32Array]> {
  return vMixAudio(rate, onProgress, from, to, stemOf(project, only ?? undefined));
}

const BASS_HZ = 120;
/** The low-pass for the bass has forgotten after this long what came before. */
const SETTLED = 0.04;

/**
 * Lays three buses around the listener: speech in front, music and effects also behind. Stretches that follow each other
 * share `low`, in which the bass goes on.
 */
export function surround(
  [dl, dr]: Stereo,
  [ml, mr]: Stereo,
  [el, er]: Stereo,
  rate: number,
  low = { bass: 0 },
): Sound {
  const channel = () => new Float32Array(dl.length);
  const [left, right, centre, deep, behindLeft, behindRight] = [
    channel(),
    channel(),
    channel(),
    channel(),
    channel(),
    channel(),
  ];
  const pace = 1 - Math.exp((-2 * Math.PI * BASS_HZ) / rate);
  let { bass } = low;
  for (let i = 0; i < dl.length; i++) {
    const aroundLeft = ml[i]! + el[i]!;
    const aroundRight = mr[i]! + er[i]!;
    left[i] = aroundLeft + 0.15 * dl[i]!;
    right[i] = aroundRight + 0.15 * dr[i]!;
    centre[i] = (dl[i]! + dr[i]!) * Math.SQRT1_2;
    bass += pace * ((aroundLeft + aroundRight) / 2 - bass);
    deep[i] = 0.5 * bass;
    behindLeft[i] = (0.7 * ml[i]! + 0.5 * el[i]!) * Math.SQRT1_2;
    behindRight[i] = (0.7 * mr[i]! + 0.5 * er[i]!) * Math.SQRT1_2;
  }
  low.bass = bass;
  return [left, right, centre, deep, behindLeft, behindRight];
}

/** The mix for six speakers, between two times: left, right, centre, bass, left and right surround. */
export async function mixForSix(
  rate: number,
  onProgress: (fraction: number) => void = () => {},
  from = 0,
  to?: number,
  project: VideoDocument = VX,
): Promise<Sound> {
  const lead = from >= SETTLED ? SETTLED : 0;
  const heard: Stereo[] = [];
  for (const [i, [role]] of MIX_ROLES.entries()) {
    const tell = (fraction: number) => onProgress((i + fraction) / MIX_ROLES.length);
    heard.push(await mixRoles([role], rate, tell, from - lead, to, project));
  }
  const [speech, music, effects] = heard;
  return surround(speech!, music!, effects!, rate).map((channel) => channel.subarray(Math.round(lead * rate)));
}

export interface MixedStretches {
  project: VideoDocument;
  from: number;
  to: number;
  rate?: number;
  /** Gets a fraction of the whole. May throw to stop the work. */
  onProgress?: (fraction: number) => void;
}

type Range = Pick<MixedStretches, 'from' | 'to' | 'rate'>;

export const framesOf = ({ from, to, rate = MIX_RATE }: Range) => Math.round((to - from) * rate);

export interface Stretch {
  /** In project seconds. */
  from: number;
  to: number;
  /** How much of the whole is done when a fraction of this stretch is. */
  done(fraction: number): number;
}

/** Stretches that join to the sample; together they have `framesOf` samples. */
export function stretchesOf(range: Range): Stretch[] {
  const { from, rate = MIX_RATE } = range;
  const frames = framesOf(range);
  const most = STRETCH_SECONDS * rate;
  return Array.from({ length: Math.ceil(frames / most) }, (_, k) => {
    const [start, end] = [k * most, Math.min(frames, (k + 1) * most)];
    return {
      from: from + start / rate,
      to: from + end / rate,
      done: (fraction) => (start + fraction * (end - start)) / frames,
    };
  });
}

export async function* mixStretches(options: MixedStretches): AsyncGenerator<Sound> {
  const { project, rate = MIX_RATE, onProgress = () => {} } = options;
  for (const { from, to, done } of stretchesOf(options)) {
    const tell = (fraction: number) => onProgress(done(fraction));
    tell(0);
    yield await vMixAudio(rate, tell, from, to, project);
  }
}
