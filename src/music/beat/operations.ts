import { operation } from '../../shell';

/** Begins an empty beat. Whoever keeps beats as projects provides it. */
export const bmNewBeat = operation<() => void>('bmNewBeat');

/** Puts a preset in the place of the open beat. Whoever keeps beats as projects provides it. */
export const bmLoadPreset = operation<(name: string) => Promise<void>>('bmLoadPreset');
