/** Sound processing, effects, codecs and models. */
export * from './background';
export * from './channels';
export * from './clean-up';
export * from './copy-samples';
export * from './decode/decode';
export { readWav } from './decode/wav-reader';
export * from './dsp';
export * from './effects/catalogue';
export { biquadNode, capped, chain, compressorDelay, renderGraph } from './effects/graph';
export { openPitchEditor } from './effects/music';
export * from './effects/params';
export * from './effects/types';
export { buildAacConfig, unwrapAdts } from './encode/aac';
export { encodeAs } from './encode/encode-as';
export { encodeFlacInWorker } from './encode/flac/flac';
export { type Id3Tags, id3 } from './encode/id3';
export {
  aacEncoderAvailable,
  aacEncoderAvailable as canEncodeAac,
  encodeM4a,
  probeAacPriming,
} from './encode/m4a';
export { type M4aOptions, type M4aTrim, muxM4A } from './encode/m4a-file';
export { encodeMp3, loadMp3Encoder } from './encode/mp3/mp3';
export { encodeWav, type WavBits } from './encode/wav';
export * from './fades';
export * from './fft';
export * from './filters';
export * from './forward';
export type { CentreExtraction } from './kernels/centre';
export type { DeEssing } from './kernels/de-ess';
export type { Gating } from './kernels/gate';
export type { NoiseReduction } from './kernels/noise';
export { readAt, resampleReach } from './kernels/resample';
export type { SpectralBox } from './kernels/spectral-box';
export * from './limiter';
export * from './loudness';
export { dfnDenoise } from './models/denoise';
export * from './music/key';
export { detectPitch, type PitchEstimate } from './music/pitch';
export * from './music/pitch-track';
export { estimateTempo, type OnsetEnvelope, onsetEnvelope, type TempoEstimate } from './music/tempo';
export * from './output';
export * from './render-offline';
export * from './reverb-impulse';
export * from './silence';
export { type NoteSegment, type SungNotes, segmentNotes } from './singing/notes';
export { resynthesizePitch } from './singing/resynthesize';
export { inScale, SCALE_STEPS, type Scale } from './singing/retune';
export { changeSpectralBox } from './spectral-box';
export * from './speech';
export * from './speed';
export { DRUM_SOUNDS, DRUM_VOICES, type DrumKey, type DrumVoice } from './synth/drums';
export { decayEnvelope, makeFilter, midiToHz, noiseBurst } from './synth/voice-parts';
export * from './types';
export { formatOptions } from './ui/export-dialog';
export * from './ui/export-formats';
export * from './ui/export-operation';
export { applyExportFades } from './ui/export-plan';
export * from './ui/param-fields';
export { loadVoiceModel, phonemesOf, speakText } from './voices/speak';
export { giveBack } from './work/memory';
export { newChannels } from './work/windows';

import { installEffectCatalogue } from './effects/catalogue';
import { installSoundLibrary } from './install-library';
import { installExportDialog } from './ui/export-dialog';

export function installAudioDsp(): void {
  installSoundLibrary();
  installEffectCatalogue();
  installExportDialog();
}
