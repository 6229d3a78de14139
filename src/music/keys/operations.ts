/** What the piano roll's files call across each other, and what later rooms extend. */
import type { DrumKey } from '../../audio/dsp';
import { operation, optionalOperation } from '../../shell';

/** Brings the controls and the grid in step with the song, after anything but the view has changed it. */
export const ksSyncUi = optionalOperation<() => void>('ksSyncUi');

/** Draws the grid with the keys, the ruler and the velocities. */
export const ksDrawGrid = optionalOperation<() => void>('ksDrawGrid');

/** Draws the buttons of the parts, and the controls of the current one. */
export const ksRenderPartsBar = optionalOperation<() => void>('ksRenderPartsBar');

/** Shows whether the song plays and whether it is being recorded. */
export const ksShowPlaying = optionalOperation<() => void>('ksShowPlaying');

/** Plays what the beat maker has on a step of the song, at the song's tempo. The beat maker provides it. */
export const playBeat =
  optionalOperation<(context: BaseAudioContext, destination: AudioNode, step: number, time: number) => void>(
    'playBeat',
  );

export interface BeatHit {
  drum: DrumKey;
  /** From the start of the bar. */
  step: number;
  accent: boolean;
}

/** What the beat maker's pattern plays in a bar; nothing as long as there is none. */
export const beatHits = operation<() => readonly BeatHit[]>('beatHits', undefined, () => []);
