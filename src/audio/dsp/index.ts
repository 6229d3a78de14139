/**
 * Sound processing, effects, codecs and models. What changes sound has layers, from the top:
 *
 * - `effects`: what people choose, a row each, with its settings. The small sums of some lie in `effects/sums`.
 * - `process`: whole recordings of any length, in windows: noise reduction and stretching (`spectral`), speed, hum…
 * - `work`: the threads in which that runs, their list of jobs, and the windows.
 * - `kernels`: the jobs' sums over one window or a short sound. They know no page.
 * - `basics`: transforms, filters, levels.
 *
 * Noise reduction, say, is the effect `nr`, which calls `dsp('nr', …)` in `process/spectral`, whose job `gateNoise`
 * runs `kernels/noise` in a worker. Beside them stand `models` (noise, stems), `speech`, `voices`, `music`, `singing`,
 * `synth`, and files: `decode`, `encode`.
 */

export * from './basics/channels';
export * from './basics/fades';
export * from './basics/fft';
export * from './basics/filters';
export * from './basics/loudness';
export * from './basics/reverb-impulse';
export * from './basics/true-peak';
export { isSoundCut } from './decode/cut-off';
export * from './decode/decode';
export { readWav } from './decode/wav-reader';
export { aboutUnread, aboutUnreadSound, type Unread, whyUnread } from './decode/why-unread';
export * from './effects/catalogue';
export { clearVoice } from './effects/enhance';
export { biquadNode, capped, chain, compressorDelay, renderGraph, sweep } from './effects/graph';
export { openPitchEditor } from './effects/music';
export * from './effects/params';
export * from './effects/types';
export { buildAacConfig, unwrapAdts } from './encode/aac';
export { aacEncoderAvailable, aacEncoderAvailable as canEncodeAac } from './encode/aac-available';
export { encodeFlacInWorker } from './encode/flac/flac';
export { type Id3Tags, id3 } from './encode/id3';
export { encodeM4a, probeAacPriming } from './encode/m4a';
export { type M4aOptions, type M4aTrim, muxM4A } from './encode/m4a-file';
export { loadMp3Encoder } from './encode/mp3/mp3';
export { encodeWav, wavBytes } from './encode/wav';
export { SURROUND_51, type WavBits, type WavFormat, wavDataBytes, wavHeader } from './encode/wav-header';
export * from './forward';
export type { CentreExtraction } from './kernels/centre';
export type { DeEssing } from './kernels/de-ess';
export type { Gating } from './kernels/gate';
export * from './kernels/limiter';
export type { NoiseReduction } from './kernels/noise';
export { readAt, resampleReach } from './kernels/resample';
export * from './kernels/silence';
export type { SpectralBox } from './kernels/spectral-box';
export { dfnDenoise } from './models/denoise';
export { isolateVocals, separateVocals } from './models/separate';
export * from './music/key';
export { detectPitch, type PitchEstimate } from './music/pitch';
export * from './music/pitch-track';
export { estimateTempo, type OnsetEnvelope, onsetEnvelope, type TempoEstimate } from './music/tempo';
export * from './output';
export * from './process/ess-and-gate';
export * from './process/spectral';
export { changeSpectralBox } from './process/spectral-box';
export * from './process/speed';
export * from './render-offline';
export { type NoteSegment, type SungNotes, segmentNotes } from './singing/notes';
export { resynthesizePitch } from './singing/resynthesize';
export { inScale, SCALE_STEPS, type Scale } from './singing/retune';
export { playSamples, type SoundFeed } from './sound-feed';
export * from './speech';
export { DRUM_SOUNDS, DRUM_VOICES, type DrumKey, type DrumVoice } from './synth/drums';
export { decayEnvelope, makeFilter, midiToHz, noiseBurst } from './synth/voice-parts';
export * from './types';
export * from './ui/export-formats';
export * from './ui/export-operation';
export { applyExportFades } from './ui/export-plan';
export { encodeAs, encodeMp3 } from './ui/exporting';
export { formatOptions } from './ui/format-options';
export * from './ui/param-fields';
export { endVoices, loadVoiceModel, phonemesOf, speakPiper, speakText } from './voices/speak';
export * from './work/background';
export * from './work/copy-samples';
export { giveBack } from './work/memory';
export { newChannels, type WorkOptions } from './work/windows';
