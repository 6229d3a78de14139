/** The metronome: steady clicks to practise to. */
import * as v from 'valibot';
import { getAudioContext, masterOutput } from '../../audio/dsp';
import { clamp, readSetting, writeSetting } from '../../shell';
import { type Sequence, startSequence } from '../clock';
import { addTap, tempoOf } from '../taps';
import { CLICK_SOUNDS, type ClickLevel } from './clicks';

/**
 * Derived from the sound table itself, so a sound added to or removed from `CLICK_SOUNDS` changes
 * this type with it.
 */
export type ClickName = keyof typeof CLICK_SOUNDS;

export const BEATS = [1, 2, 3, 4, 5, 6, 7, 9, 12] as const;
export const SUBDIVISIONS = [
  [1, 'Quarter notes'],
  [2, 'Eighth notes'],
  [3, 'Triplets'],
  [4, 'Sixteenth notes'],
] as const;
export const MIN_TEMPO = 20;
export const MAX_TEMPO = 300;
const SETTING = 'velmoran.metro';

/**
 * Accepts a value only when it is in the list, and otherwise yields the usual one, so one damaged
 * field doesn't cost the user the other settings.
 */
const choice = <T extends number | string>(list: readonly T[], usual: T) => v.fallback(v.picklist(list), usual);
const Settings = v.object({
  bpm: v.fallback(v.pipe(v.number(), v.minValue(MIN_TEMPO), v.maxValue(MAX_TEMPO)), 100),
  beats: choice(BEATS, 4),
  sub: choice([1, 2, 3, 4], 1),
  sound: choice(['wood', 'click', 'beep'], 'wood'),
  accent: v.fallback(v.boolean(), true),
});

export const MT = {
  bpm: 100,
  beats: 4 as number,
  sub: 1 as number,
  sound: 'wood' as ClickName,
  accent: true,
  playing: false,
  /** Clicks so far. */
  n: 0,
  taps: [] as number[],
};

export function loadMetronome(): void {
  // Every field has a fallback, so parsing an empty object gives the full set of defaults for when
  // no usable setting is found.
  Object.assign(MT, readSetting(SETTING, Settings, v.parse(Settings, {})));
}

export function saveMetronome(): void {
  // Only the user's choices are stored. `playing`, `n` and `taps` belong to the running page.
  const { bpm, beats, sub, sound, accent } = MT;
  writeSetting(SETTING, { bpm, beats, sub, sound, accent });
}

const TEMPO_NAMES = [
  [40, 'Grave'],
  [60, 'Largo'],
  [66, 'Larghetto'],
  [76, 'Adagio'],
  [108, 'Andante'],
  [120, 'Moderato'],
  [156, 'Allegro'],
  [176, 'Vivace'],
  [200, 'Presto'],
] as const;

export function tempoName(bpm: number): string {
  // Takes the first row whose bound lies above the tempo, so the rows must stay in rising order.
  // Bounds are exclusive: 107 is Andante, 108 already Moderato, and 200 or more matches no row.
  return TEMPO_NAMES.find(([below]) => bpm < below)?.[1] ?? 'Prestissimo';
}

/** The tempo of the taps; none before the second one. */
export function tapMetronome(now: number): number | null {
  MT.taps = addTap(MT.taps, now, 12);
  return MT.taps.length < 2 ? null : clamp(Math.round(tempoOf(MT.taps)), MIN_TEMPO, MAX_TEMPO);
}

let sequence: Sequence | null = null;

/** `shown` is told of each beat of the bar when it sounds. Whoever plays to it goes on playing. */
export function startMetronome(shown: (beat: number) => void): void {
  const context = getAudioContext();
  MT.playing = true;
  MT.n = 0;
  const mine = startSequence((time, missed) => {
    // With triplets in a bar of four, click 7 is no beat (7 % 3 is 1) and belongs to beat 2,
    // counted from 0. Click 12 is beat 0 of the next bar.
    const isBeat = MT.n % MT.sub === 0;
    const beat = Math.floor(MT.n / MT.sub) % MT.beats;
    const level: ClickLevel = !isBeat ? 0 : beat === 0 && MT.accent ? 2 : 1;
    if (!missed) CLICK_SOUNDS[MT.sound](context, masterOutput(), time, level);
    // Clicks are scheduled ahead on the audio clock, so the display waits for the same moment. The
    // comparison with `mine` drops timers still pending after a stop or a new start.
    if (isBeat) setTimeout(() => sequence === mine && shown(beat), (time - context.currentTime) * 1000);
    MT.n++;
    // Tempo and subdivision are read again for each click, so a change applies from the next
    // interval: 120 BPM in eighths gives 0.25 s. Missed clicks are counted above too, which keeps
    // the bar in place.
    return time + 60 / MT.bpm / MT.sub;
  });
  sequence = mine;
}

export function stopMetronome(): void {
  sequence?.stop();
  sequence = null;
  MT.playing = false;
}
