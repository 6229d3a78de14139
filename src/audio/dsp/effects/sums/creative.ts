/** Sound changed on purpose: pulsing, swooshing, overdriven, made coarse. */
import { filterBiquad } from '../../basics/filters';
import { num } from '../params';
import type { Passage } from './types';

export function tremolo({ ch, sr, values, start }: Passage): void {
  const depth = num(values['depth']) / 100;
  const step = (2 * Math.PI * num(values['rate'])) / sr;
  for (let i = 0; i < (ch[0]?.length ?? 0); i++) {
    const level = 1 - depth * 0.5 * (1 + Math.sin(step * (start + i)));
    for (const channel of ch) channel[i] = channel[i]! * level;
  }
}

/**
 * The sound with itself a few wandering milliseconds later. Audio nodes can't do this: inside a loop their delay
 * never gets shorter than 128 samples, which cuts off the upper half of the swoosh.
 */
export function flanger({ ch, sr, values, start }: Passage): void {
  const depth = (0.0035 * num(values['depth'])) / 100;
  const step = (2 * Math.PI * num(values['rate'])) / sr;
  const feedback = num(values['fb']) / 100;
  const room = Math.ceil(0.01 * sr) + 2;
  const lines = ch.map(() => new Float32Array(room));
  for (let i = 0; i < (ch[0]?.length ?? 0); i++) {
    const delay = Math.max(1, (0.004 + depth * Math.sin(step * (start + i))) * sr);
    const whole = Math.floor(delay);
    const near = (i - whole + room) % room;
    const far = (i - whole - 1 + room) % room;
    for (const [c, channel] of ch.entries()) {
      const line = lines[c]!;
      const late = line[near]! + (delay - whole) * (line[far]! - line[near]!);
      const now = channel[i]!;
      line[i % room] = now + feedback * late;
      channel[i] = now + 0.7 * late;
    }
  }
}

/** Samples for which the phaser's filters are worked out once; in between they glide. */
const GLIDE = 32;
const PHASER_Q = 0.6;
/** Keeps what rings out into silence from becoming numbers so small that they are slow. */
const NEVER_ZERO = 1e-30;

/** The sound with itself behind six equal filters that delay each frequency differently, and wander. */
export function phaser({ ch, sr, values, start }: Passage): void {
  const depth = (800 * num(values['depth'])) / 100;
  const step = (2 * Math.PI * num(values['rate'])) / sr;
  const length = ch[0]?.length ?? 0;
  /** The two numbers of such a filter: what both its sides do with the last sample, and with the one before. */
  const filterAt = (i: number): readonly [near: number, far: number] => {
    const frequency = Math.min(1000 + depth * Math.sin(step * (start + i)), sr / 2);
    const angle = (2 * Math.PI * frequency) / sr;
    const alpha = Math.sin(angle) / (2 * PHASER_Q);
    return [(-2 * Math.cos(angle)) / (1 + alpha), (1 - alpha) / (1 + alpha)];
  };
  const glide = Array.from({ length: Math.ceil(length / GLIDE) + 1 }, (_, k) => filterAt(k * GLIDE));
  for (const channel of ch) {
    // What each filter remembers of the last sample, and of the one before.
    let [a1, b1, c1, d1, e1, f1] = [0, 0, 0, 0, 0, 0];
    let [a2, b2, c2, d2, e2, f2] = [0, 0, 0, 0, 0, 0];
    for (let from = 0; from < length; from += GLIDE) {
      let [near, far] = glide[from / GLIDE]!;
      const [nextNear, nextFar] = glide[from / GLIDE + 1]!;
      const nearStep = (nextNear - near) / GLIDE;
      const farStep = (nextFar - far) / GLIDE;
      const to = Math.min(length, from + GLIDE);
      for (let i = from; i < to; i++) {
        const x = channel[i]! + NEVER_ZERO;
        const a = far * x + a1;
        a1 = near * (x - a) + a2;
        a2 = x - far * a;
        const b = far * a + b1;
        b1 = near * (a - b) + b2;
        b2 = a - far * b;
        const c = far * b + c1;
        c1 = near * (b - c) + c2;
        c2 = b - far * c;
        const d = far * c + d1;
        d1 = near * (c - d) + d2;
        d2 = c - far * d;
        const e = far * d + e1;
        e1 = near * (d - e) + e2;
        e2 = d - far * e;
        const f = far * e + f1;
        f1 = near * (e - f) + f2;
        f2 = e - far * f;
        near += nearStep;
        far += farStep;
        channel[i] = x + 0.8 * f;
      }
    }
  }
}

export function crush({ ch, sr, values, start }: Passage): void {
  const step = Math.max(1, sr / num(values['rate']));
  const levels = 2 ** (num(values['bits']) - 1);
  for (const channel of ch) {
    let since = start === 0 ? step : start % step;
    let held = 0;
    for (let i = 0; i < channel.length; i++) {
      if (++since >= step) {
        since -= step;
        held = Math.round(channel[i]! * levels) / levels;
      }
      channel[i] = held;
    }
  }
}

/** Bends the wave the more, the louder it is; full level stays full level. */
function overdrive(x: Float32Array, strength: number): Float32Array {
  const full = Math.tanh(strength);
  const bent = new Float32Array(x.length);
  for (let i = 0; i < x.length; i++) bent[i] = Math.tanh(strength * x[i]!) / full;
  return bent;
}

/** The resonance of 1 dB that audio nodes give a cut unless told otherwise. */
const CUT_Q = 10 ** (1 / 20);

export function drive({ ch, sr, values }: Passage): void {
  const strength = 1 + num(values['drive']) * 0.5;
  const tone = Math.min(num(values['tone']), sr / 2 - 100);
  const amount = num(values['mix']) / 100;
  for (const channel of ch) {
    const bent = filterBiquad(overdrive(channel, strength), 'lp', tone, CUT_Q, sr);
    for (let i = 0; i < channel.length; i++) {
      channel[i] = channel[i]! * (1 - amount) + bent[i]! * amount * 0.7;
    }
  }
}

/** What each device lets through, and how hard it is driven. */
const PHONE_KINDS: Readonly<Record<string, { from: number; to: number; drive: number }>> = {
  phone: { from: 300, to: 3400, drive: 1.5 },
  radio: { from: 500, to: 4500, drive: 3 },
  walkie: { from: 600, to: 2800, drive: 6 },
  mega: { from: 700, to: 3500, drive: 9 },
};

export function phone({ ch, sr, values }: Passage): void {
  const kind = PHONE_KINDS[String(values['kind'])] ?? PHONE_KINDS['phone']!;
  for (const channel of ch) {
    const bent = overdrive(channel, kind.drive);
    const low = filterBiquad(bent, 'hp', kind.from, CUT_Q, sr);
    const narrow = filterBiquad(low, 'lp', kind.to, CUT_Q, sr);
    channel.set(filterBiquad(narrow, 'peak', 1500, 1, sr, 6));
  }
}
