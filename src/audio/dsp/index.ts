/** Sound processing, effects, codecs and models. */
export * from './forward';
export * from './output';
export * from './types';

export function installAudioDsp(): void {}
