/** Every sound that a part can play. */
import { playDrum } from './drum-kit';
import { SAMPLED_INSTRUMENTS, type SampledKey } from './sample-table';
import { sampledVoice } from './samples';
import { SYNTHS, type SynthKey } from './synths';
import type { PlayNote } from './voice';

export interface Instrument {
  readonly name: string;
  readonly play: PlayNote;
  /** Plays recorded notes. */
  readonly sampled?: true;
  /** Each pitch is a drum. */
  readonly drums?: true;
}

export type InstrumentKey = SynthKey | SampledKey | 'drums';

const recorded = Object.entries(SAMPLED_INSTRUMENTS).map(([key, { name }]) => [
  key,
  { name, play: sampledVoice(key as SampledKey), sampled: true },
]);

/** In the order of the instrument menu. */
export const INSTR: Readonly<Record<InstrumentKey, Instrument>> = {
  ...SYNTHS,
  ...(Object.fromEntries(recorded) as Record<SampledKey, Instrument>),
  drums: { name: 'Drum kit', play: playDrum, drums: true },
};

export function isInstrument(key: unknown): key is InstrumentKey {
  return typeof key === 'string' && Object.hasOwn(INSTR, key);
}
