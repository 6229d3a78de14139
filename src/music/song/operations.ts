import { operation } from '../../shell';

/** Redraws wave, times and buttons. */
export const drawSong = operation<() => void>('drawSong');
