/** The waveform editor: one clip, cut, cleaned and saved. */
export * from './operations';
export * from './state';

export function installAudioEditor(): void {}
