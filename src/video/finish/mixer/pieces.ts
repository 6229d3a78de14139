/** A project's mix in stretches: an hour of stereo is 1.4 GB. Also of single buses, and for six speakers. */
import { mix51, type VideoDocument, VX, vMixAudio } from '../../core';
import { MIX_ROLES, mixOf } from './model';
import type { MixRole } from './types';

export const MIX_RATE = 48_000;
const STRETCH_SECONDS = 10;

type Sound = Float32Array[];
type Stereo = readonly [left: Float32Array, right: Float32Array];

/** The document with all buses silent but these. */
export function stemOf(project: VideoDocument, only?: readonly MixRole[]): VideoDocument {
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

/** Lays three buses around the listener: speech in front, music and effects also behind. */
export function surround([dl, dr]: Stereo, [ml, mr]: Stereo, [el, er]: Stereo, rate: number): Sound {
  const channel = () => new Float32Array(dl.length);
  const [left, right, centre, low, behindLeft, behindRight] = [
    channel(),
    channel(),
    channel(),
    channel(),
    channel(),
    channel(),
  ];
  const pace = 1 - Math.exp((-2 * Math.PI * BASS_HZ) / rate);
  let bass = 0;
  for (let i = 0; i < dl.length; i++) {
    const aroundLeft = ml[i]! + el[i]!;
    const aroundRight = mr[i]! + er[i]!;
    left[i] = aroundLeft + 0.15 * dl[i]!;
    right[i] = aroundRight + 0.15 * dr[i]!;
    centre[i] = (dl[i]! + dr[i]!) * Math.SQRT1_2;
    bass += pace * ((aroundLeft + aroundRight) / 2 - bass);
    low[i] = 0.5 * bass;
    behindLeft[i] = (0.7 * ml[i]! + 0.5 * el[i]!) * Math.SQRT1_2;
    behindRight[i] = (0.7 * mr[i]! + 0.5 * er[i]!) * Math.SQRT1_2;
  }
  return [left, right, centre, low, behindLeft, behindRight];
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
  /** For six speakers instead of two. */
  surround?: boolean;
  /** Gets a fraction of the whole. May throw to stop the work. */
  onProgress?: (fraction: number) => void;
}

export const framesOf = ({ from, to, rate = MIX_RATE }: MixedStretches) => Math.round((to - from) * rate);

/** The mix in stretches that join to the sample; together they have `framesOf` samples. */
export async function* mixStretches(options: MixedStretches): AsyncGenerator<Sound> {
  const { project, from, rate = MIX_RATE, onProgress = () => {} } = options;
  const mix = options.surround ? mix51 : vMixAudio;
  const frames = framesOf(options);
  const most = STRETCH_SECONDS * rate;
  for (let at = 0; at < frames; at += most) {
    const end = Math.min(frames, at + most);
    const tell = (fraction: number) => onProgress((at + fraction * (end - at)) / frames);
    tell(0);
    yield await mix(rate, tell, from + at / rate, from + end / rate, project);
  }
}
