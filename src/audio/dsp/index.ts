/** Sound processing, effects, codecs and models. */
export * from './effects/types';
export * from './forward';
export * from './output';
export * from './types';
export * from './ui/export-formats';
export * from './ui/export-operation';

export function installAudioDsp(): void {}
