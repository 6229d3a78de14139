/** Sound changed on purpose: pulsing, swooshing, overdriven, made coarse. */
import { filterBiquad } from '../../basics/filters';
import { num } from '../params';
import type { Stretch } from './types';

export function tremolo({ ch, sr, values, start }: Stretch): void {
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
export function flanger({ ch, sr, values, start }: Stretch): void {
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

export function crush({ ch, sr, values, start }: Stretch): void {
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

export function drive({ ch, sr, values }: Stretch): void {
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

export function phone({ ch, sr, values }: Stretch): void {
  const kind = PHONE_KINDS[String(values['kind'])] ?? PHONE_KINDS['phone']!;
  for (const channel of ch) {
    const bent = overdrive(channel, kind.drive);
    const low = filterBiquad(bent, 'hp', kind.from, CUT_Q, sr);
    const narrow = filterBiquad(low, 'lp', kind.to, CUT_Q, sr);
    channel.set(filterBiquad(narrow, 'peak', 1500, 1, sr, 6));
  }
}
