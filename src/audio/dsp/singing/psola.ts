/**
 * Moves the pitch of a voice moment by moment: its vibrations are cut out one by one and laid closer together or
 * further apart, which leaves its colour and its timing as they are.
 */
import type { Channels } from '../types';

/** How a melody is read: Hz and semitones to move, per frame of `hop` seconds. */
export interface PitchMove {
  f0: ArrayLike<number>;
  hop: number;
  shift: ArrayLike<number>;
}

interface Mark {
  at: number;
  period: number;
}

/** Where no pitch is heard. */
const UNVOICED_SECONDS = 0.005;

const SLIDE = 0.25;

class Melody {
  constructor(
    private readonly move: PitchMove,
    private readonly rate: number,
  ) {}

  private frame(sample: number): number {
    const { f0, hop } = this.move;
    return Math.max(0, Math.min(f0.length - 1, Math.floor(sample / this.rate / hop)));
  }

  pitch(sample: number): number {
    return this.move.f0[this.frame(sample)] ?? 0;
  }

  period(sample: number): number {
    const pitch = this.pitch(sample);
    return pitch > 0 ? this.rate / pitch : this.rate * UNVOICED_SECONDS;
  }

  ratio(sample: number): number {
    return this.pitch(sample) > 0 ? 2 ** ((this.move.shift[this.frame(sample)] ?? 0) / 12) : 1;
  }
}

/** The place near `at` where the sound is most like it was at the last mark. */
function mostAlike(x: Float32Array, last: number, at: number, period: number): number {
  const reach = Math.max(1, Math.round(period / 5));
  const half = Math.round(period / 2);
  const first = Math.max(last + 1, Math.round(at) - reach, half);
  const end = Math.min(x.length - half - 1, Math.round(at) + reach);
  let best = Math.round(at);
  let most = Number.NEGATIVE_INFINITY;
  for (let place = first; place <= end; place++) {
    let likeness = 0;
    for (let i = -half; i <= half; i += 2) likeness += (x[last + i] ?? 0) * (x[place + i] ?? 0);
    if (likeness > most) {
      most = likeness;
      best = place;
    }
  }
  return best;
}

/** One mark for each vibration of the voice. */
function findMarks(x: Float32Array, melody: Melody): Mark[] {
  const marks: Mark[] = [];
  let walk = 0;
  let wasSung = false;
  while (walk < x.length) {
    const sung = melody.pitch(walk) > 0;
    const period = melody.period(walk);
    const last = marks.at(-1)?.at ?? -1;
    let at = Math.round(walk);
    if (sung && !wasSung) {
      const end = Math.min(x.length, Math.round(walk + period));
      for (let i = at; i < end; i++) if (x[i]! > x[at]!) at = i;
    } else if (sung && last >= 0) {
      at = mostAlike(x, last, walk, period);
    }
    at = Math.min(x.length - 1, Math.max(at, last + 1));
    if (at <= last) break;
    marks.push({ at, period });
    wasSung = sung;
    walk = at + period;
  }
  return marks;
}

/** `x` is the sound in which the vibrations are looked for; all channels move alike and keep their length. */
export function psolaShift(
  channels: Channels,
  rate: number,
  x: Float32Array,
  move: PitchMove,
  progress: (fraction: number) => void = () => {},
): Float32Array<ArrayBuffer>[] {
  const { length } = x;
  const melody = new Melody(move, rate);
  const marks = findMarks(x, melody);
  progress(0.15);
  const out = channels.map(() => new Float32Array(length));
  const weights = new Float32Array(length);
  let nearest = 0;
  let grains = 0;
  for (let time = marks[0]?.at ?? length; time < length; ) {
    while (nearest + 1 < marks.length && marks[nearest + 1]!.at - time <= time - marks[nearest]!.at) nearest++;
    const { at, period } = marks[nearest]!;
    const half = Math.max(8, Math.round(period));
    const ratio = melody.ratio(time);
    // What isn't moved slides back to where it was, and then stays as it is to the sample.
    if (ratio === 1) time += (at - time) * (Math.abs(at - time) < 2 ? 1 : SLIDE);
    const target = Math.round(time);
    for (let q = -half; q <= half; q++) {
      const from = at + q;
      const to = target + q;
      if (from < 0 || from >= length || to < 0 || to >= length) continue;
      const weight = 0.5 + 0.5 * Math.cos((Math.PI * q) / half);
      weights[to] = weights[to]! + weight;
      for (const [c, channel] of channels.entries()) out[c]![to] = out[c]![to]! + weight * channel[from]!;
    }
    time += period / ratio;
    if (++grains % 2500 === 0) progress(0.15 + (0.85 * time) / length);
  }
  for (const [c, channel] of channels.entries()) {
    const made = out[c]!;
    for (let i = 0; i < length; i++) {
      const weight = weights[i]!;
      made[i] = weight > 0.15 ? made[i]! / weight : weight > 0 ? channel[i]! : 0;
    }
  }
  return out;
}
