/** A project's mix in stretches: an hour of stereo is 1.4 GB. Also of single buses, and for six speakers. */
import { SURROUND_51 } from '../../../audio/dsp';
import { type VideoDocument, VX, vMixAudio } from '../../core';
import { mixOf } from './model';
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

/** Lays three buses around the listener: speech in front, music and effects also behind. Given the stretches in order. */
export class Surround {
  static readonly speakers = SURROUND_51;
  private readonly pace: number;
  private bass = 0;

  constructor(rate: number) {
    this.pace = 1 - Math.exp((-2 * Math.PI * BASS_HZ) / rate);
  }

  /** Left, right, centre, bass, left and right surround. */
  lay([dl, dr]: Stereo, [ml, mr]: Stereo, [el, er]: Stereo): Sound {
    const out = Array.from({ length: 6 }, () => new Float32Array(dl.length));
    const [left, right, centre, low, behindLeft, behindRight] = out as [
      Float32Array,
      Float32Array,
      Float32Array,
      Float32Array,
      Float32Array,
      Float32Array,
    ];
    for (let i = 0; i < dl.length; i++) {
      const [d1, d2, m1, m2, e1, e2] = [dl[i]!, dr[i]!, ml[i]!, mr[i]!, el[i]!, er[i]!];
      left[i] = m1 + e1 + 0.15 * d1;
      right[i] = m2 + e2 + 0.15 * d2;
      centre[i] = (d1 + d2) * Math.SQRT1_2;
      this.bass += this.pace * ((m1 + e1 + m2 + e2) / 2 - this.bass);
      low[i] = 0.5 * this.bass;
      behindLeft[i] = (0.7 * m1 + 0.5 * e1) * Math.SQRT1_2;
      behindRight[i] = (0.7 * m2 + 0.5 * e2) * Math.SQRT1_2;
    }
    return out;
  }
}

type Mixer = (from: number, to: number | undefined, onProgress: (fraction: number) => void) => Promise<Sound>;

function stereoMixer(project: VideoDocument, rate: number): Mixer {
  return (from, to, onProgress) => vMixAudio(rate, onProgress, from, to, project);
}

function surroundMixer(project: VideoDocument, rate: number): Mixer {
  const stems = (['dia', 'mus', 'sfx'] as const).map((role) => stemOf(project, [role]));
  const surround = new Surround(rate);
  return async (from, to, onProgress) => {
    const heard: Stereo[] = [];
    for (const [i, stem] of stems.entries()) {
      heard.push(await vMixAudio(rate, (fraction) => onProgress((i + fraction) / 3), from, to, stem));
    }
    const [speech, music, effects] = heard;
    return surround.lay(speech!, music!, effects!);
  };
}

/** The mix for six speakers, between two times. */
export function mix51(
  rate: number,
  onProgress: (fraction: number) => void = () => {},
  from = 0,
  to?: number,
  project: VideoDocument = VX,
): Promise<Sound> {
  return surroundMixer(project, rate)(from, to, onProgress);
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
  const { project, from, rate = MIX_RATE, surround, onProgress = () => {} } = options;
  const mix = (surround ? surroundMixer : stereoMixer)(project, rate);
  const frames = framesOf(options);
  const most = STRETCH_SECONDS * rate;
  for (let at = 0; at < frames; at += most) {
    const end = Math.min(frames, at + most);
    const tell = (fraction: number) => onProgress((at + fraction * (end - at)) / frames);
    tell(0);
    yield await mix(from + at / rate, from + end / rate, tell);
  }
}
