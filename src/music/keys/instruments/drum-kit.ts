/** The drums of the beat maker on the keys of a General MIDI kit. */
import { DRUM_VOICES, type DrumKey } from '../../../audio/dsp';
import type { PlayNote } from './voice';

export const DRUM_NOTES: Readonly<Record<number, DrumKey>> = {
  36: 'kick',
  37: 'rim',
  38: 'snare',
  39: 'clap',
  42: 'hat',
  45: 'ltom',
  46: 'ohat',
  50: 'htom',
  56: 'cow',
};

/** Where each drum lies. */
export const DRUM_PITCHES = Object.fromEntries(
  Object.entries(DRUM_NOTES).map(([pitch, drum]) => [drum, Number(pitch)]),
) as Readonly<Record<DrumKey, number>>;

/** Other drums of a General MIDI kit, and which of these plays them. */
const DRUM_NOTE_ALIASES: Readonly<Record<number, number>> = {
  35: 36,
  40: 38,
  44: 42,
  41: 45,
  43: 45,
  47: 50,
  48: 50,
  49: 46,
  51: 46,
  57: 46,
  54: 42,
  70: 42,
  75: 37,
};

/** The note of this kit that stands for a drum of another one, if it has something like it. */
export const kitPitch = (pitch: number): number | undefined =>
  DRUM_NOTES[pitch] ? pitch : DRUM_NOTE_ALIASES[pitch];

export const playDrum: PlayNote = (context, destination, pitch, time, _duration, velocity) => {
  const drum = DRUM_NOTES[kitPitch(pitch) ?? -1];
  if (drum) DRUM_VOICES[drum](context, destination, time, Math.min(1, 1.1 * velocity));
};
