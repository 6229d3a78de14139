/** Drawing frames: clips, transitions, overlays, texts. */
export * from './fit-box';
