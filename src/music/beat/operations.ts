import { operation } from '../../shell';

/** Begins an empty beat. Whoever keeps beats as projects provides it. */
export const bmNewBeat = operation<() => void>('bmNewBeat');
