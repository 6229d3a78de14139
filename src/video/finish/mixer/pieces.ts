/** A project's mix in pieces: an hour of stereo is 1.4 GB. Also of single buses, and for six speakers. */
import { inBackground } from '../../../audio/dsp';
import { eachAhead } from '../../../shell';
import { type VideoDocument, VX, vDuration, vMixAudio } from '../../core';
import { MIX_ROLES, mixOf } from './model';
import { ceilingOf } from './targets';
import type { MixRole } from './types';

export const MIX_RATE = 48_000;
const PIECE_SECONDS = 10;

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

/** Lays three buses around the listener: speech in front, music and effects also behind. */
export function surround([dl, dr]: Stereo, [ml, mr]: Stereo, [el, er]: Stereo, rate: number): Sound {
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
  let bass = 0;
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
  return [left, right, centre, deep, behindLeft, behindRight];
}

/** The bass and the limiter have forgotten after this long what came before. */
const SETTLED = 1;
/** What the limiter looks ahead, and more. */
const AHEAD = 0.05;

/** What six speakers need of the buses: a little more than the piece, which `cut` takes out of it. */
export function aroundPiece(from: number, to: number, rate: number) {
  const lead = Math.floor(Math.min(from, SETTLED) * rate);
  const length = Math.max(1, Math.ceil((to - from) * rate - 0.001));
  return {
    begin: from - lead / rate,
    end: to + AHEAD,
    cut: (channel: Float32Array) => channel.subarray(lead, lead + length),
  };
}

/**
 * Speech that two speakers shared comes out of the one in the middle 3 dB louder, and the buses were limited one by one.
 * So peaks are held once more: at full scale where the mixer's limiter is off.
 */
export async function speakersOf(
  [speech, music, effects]: readonly Stereo[],
  rate: number,
  project: VideoDocument,
): Promise<Sound> {
  const mix = mixOf(project);
  const ceiling = mix.limit ? ceilingOf(mix) : 0;
  const speakers = surround(speech!, music!, effects!, rate);
  return [...(await inBackground('limitPeaks', [speakers, rate, ceiling, 1, 'between samples']))];
}

function sumOf([first, ...more]: readonly Stereo[]): Stereo {
  if (more.length === 0) return first!;
  const total = first!.map((channel) => channel.slice());
  for (const other of more) {
    for (const [c, sum] of total.entries()) {
      const added = other[c]!;
      for (let i = 0; i < sum.length; i++) sum[i] = sum[i]! + added[i]!;
    }
  }
  return [total[0]!, total[1]!];
}

/**
 * Several mixes of the same piece, each of some buses. Every bus is mixed once, since they add up: only the limiter hears
 * them together.
 */
export async function mixTogether(
  mixes: readonly (readonly MixRole[])[],
  rate: number,
  onProgress: (fraction: number, label: string) => void,
  from: number,
  to: number,
  project: VideoDocument,
): Promise<Stereo[]> {
  const mix = mixOf(project);
  const { begin, end, cut } = mix.limit
    ? aroundPiece(from, to, rate)
    : { begin: from, end: to, cut: (channel: Float32Array) => channel };
  const open = project.mix ? { ...project, mix: { ...mix, limit: false } } : project;
  const buses = new Map<MixRole, Stereo>();
  for (const [i, [role, label]] of MIX_ROLES.entries()) {
    const tell = (fraction: number) => onProgress((i + fraction) / MIX_ROLES.length, label);
    tell(0);
    buses.set(role, await mixRoles([role], rate, tell, begin, end, open));
  }
  return Promise.all(
    mixes.map(async (roles): Promise<Stereo> => {
      const sum = sumOf(roles.map((role) => buses.get(role)!));
      if (!mix.limit) return sum;
      const [left, right] = await inBackground('limitPeaks', [sum, rate, ceilingOf(mix), 1, 'between samples']);
      return [cut(left!), cut(right!)];
    }),
  );
}

/** The mix for six speakers, between two times: left, right, centre, bass, left and right surround. */
export async function mixForSix(
  rate: number,
  onProgress: (fraction: number) => void = () => {},
  from = 0,
  to?: number,
  project: VideoDocument = VX,
): Promise<Sound> {
  const { begin, end, cut } = aroundPiece(from, to ?? vDuration(project), rate);
  const buses = MIX_ROLES.map(([role]) => [role]);
  const heard = await mixTogether(buses, rate, onProgress, begin, end, project);
  return (await speakersOf(heard, rate, project)).map(cut);
}

export interface MixedPieces {
  project: VideoDocument;
  from: number;
  to: number;
  rate?: number;
  /** Gets a fraction of the whole. May throw to stop the work. */
  onProgress?: (fraction: number) => void;
}

type Range = Pick<MixedPieces, 'from' | 'to' | 'rate'>;

export const framesOf = ({ from, to, rate = MIX_RATE }: Range) => Math.round((to - from) * rate);

/** In project seconds. */
export interface Piece {
  from: number;
  to: number;
}

/** Pieces that join to the sample; together they have `framesOf` samples. */
export function piecesOf(range: Range): Piece[] {
  const { from, rate = MIX_RATE } = range;
  const frames = framesOf(range);
  const most = PIECE_SECONDS * rate;
  return Array.from({ length: Math.ceil(frames / most) }, (_, k) => ({
    from: from + (k * most) / rate,
    to: from + Math.min(frames, (k + 1) * most) / rate,
  }));
}

/** Pieces that are mixed side by side: each waits for other threads most of the time. */
const AT_ONCE = 3;

/**
 * What `work` makes of each piece, in their order. It tells how much of its piece is done; `onProgress` gets a fraction
 * of the whole, and may throw to stop the work.
 */
export function throughPieces<T>(
  range: Range,
  onProgress: (fraction: number, label?: string) => void,
  work: (piece: Piece, tell: (fraction: number, label?: string) => void) => Promise<T>,
): AsyncGenerator<T, void, undefined> {
  let whole = 0;
  return eachAhead(piecesOf(range), AT_ONCE, async (piece) => {
    const share = (piece.to - piece.from) / (range.to - range.from);
    let before = 0;
    const tell = (fraction: number, label?: string) => {
      whole += (fraction - before) * share;
      before = fraction;
      onProgress(whole, label);
    };
    tell(0);
    const made = await work(piece, tell);
    tell(1);
    return made;
  });
}

export function mixPieces(options: MixedPieces): AsyncGenerator<Sound, void, undefined> {
  const { project, rate = MIX_RATE, onProgress = () => {} } = options;
  return throughPieces(options, onProgress, ({ from, to }, tell) => vMixAudio(rate, tell, from, to, project));
}
