/** Sound processing, effects, codecs and models. */
export * from './channels';
export * from './copy-samples';
export * from './decode';
export * from './dsp';
export * from './effects/types';
export * from './fft';
export * from './filters';
export * from './forward';
export type { CentreExtraction } from './kernels/centre';
export type { NoiseReduction } from './kernels/noise';
export * from './loudness';
export * from './output';
export * from './render-offline';
export * from './reverb-impulse';
export * from './speed';
export * from './types';
export * from './ui/export-formats';
export * from './ui/export-operation';
export { encodeWav, readWav, type WavBits } from './wav';

export function installAudioDsp(): void {}
