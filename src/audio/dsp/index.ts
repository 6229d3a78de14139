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

export { channelBytes, mixToMono, peakOf, toChannels, toStereo } from './basics/channels';
export { fftKit, hann, makeFFT } from './basics/fft';
export { filterBiquad } from './basics/filters';
export { blocksOfSteps, lufsOfBlocks, measureLufs, shortTermOfSteps } from './basics/loudness';
export { reverbImpulse } from './basics/reverb-impulse';
export { truePeakDb } from './basics/true-peak';
export { isSoundCut } from './decode/cut-off';
export { aboutCut, aboutDecoded, decodeAudioFile } from './decode/decode';
export { aboutUnread, aboutUnreadSound, type Unread, whyUnread } from './decode/why-unread';
export { type EffectId, effectOf, FX } from './effects/catalogue';
export { clearVoice } from './effects/enhance';
export {
  biquadNode,
  capped,
  chain,
  compressorDelay,
  playSilence,
  renderGraph,
  SETTLING_SECONDS,
  settleCompressor,
  sweep,
} from './effects/graph';
export { openPitchEditor } from './effects/music';
export { range } from './effects/params';
export { type EffectDef, type EffectJob, type EffectValues, FX_GROUPS, type ParamValue } from './effects/types';
export { buildAacConfig, unwrapAdts } from './encode/aac';
export { aacEncoderAvailable } from './encode/aac-available';
export { probeAacPriming } from './encode/m4a';
export { muxM4A } from './encode/m4a-file';
export { loadMp3Encoder } from './encode/mp3/mp3';
export { soundPiece } from './encode/sound-piece';
export { encodeWav, wavBytes } from './encode/wav';
export { SURROUND_51, type WavFormat, wavDataBytes, wavHeader } from './encode/wav-header';
export {
  allCredits,
  type MediaOrigin,
  NEEDS_CREDIT,
  type SoundChoice,
  type SoundForMixer,
  sendToMixer,
  soundLibrary,
} from './forward';
export { readAt, resampleReach } from './kernels/resample';
export type { SpectralBox } from './kernels/spectral-box';
export { dfnDenoise } from './models/denoise';
export { isolateVocals, separateVocals } from './models/separate';
export { type KeyEstimate, NOTE_NAMES } from './music/key';
export { detectPitch } from './music/pitch';
export { estimateTempo, onsetEnvelope, type TempoEstimate } from './music/tempo';
export {
  audioBufferOf,
  getAudioContext,
  heardAfter,
  masterOutput,
  meterAnalysers,
  PLAYED_RATES,
  sharedAudioContext,
} from './output';
export { fitForFile, isAsDecoded, noteCopied, noteDecoded, quieterBy } from './process/fit-for-file';
export { keepBelow } from './process/full-scale';
export { dsp } from './process/spectral';
export { changeSpectralBox } from './process/spectral-box';
export { changeSpeed, resample } from './process/speed';
export { renderInBars } from './render-bars';
export { type NoteSegment, type SungNotes, segmentNotes } from './singing/notes';
export { resynthesizePitch } from './singing/resynthesize';
export { inScale, SCALE_STEPS } from './singing/retune';
export { isSungToMusic, keyOfSinging } from './singing/sung-key';
export { playSamples, type SoundFeed } from './sound-feed';
export {
  bytesToBase64,
  type CaptionLine,
  type CaptionStyleMode,
  captionsFromWords,
  chooseSpeechModel,
  chosenSpeechModel,
  DEVICE_MODELS,
  endsSentence,
  fillersIn,
  LANG_CODES,
  parseSubs,
  pcm16k,
  type SpeechModel,
  sentencesOf,
  speechChoice,
  speechFailureText,
  speechModels,
  type TimedText,
  type TranscribeOptions,
  toSRT,
  transcribe,
  transcribeCloud,
  whereSpeechGoes,
} from './speech';
export { DRUM_SOUNDS, DRUM_VOICES, type DrumKey } from './synth/drums';
export { decayEnvelope, makeFilter, midiToHz, noiseBurst } from './synth/voice-parts';
export type {
  Channels,
  DecodedAudio,
  FrequencyRange,
  NamedAudio,
  PlanarAudio,
  SampleRange,
  TimedWord,
} from './types';
export { type ExportFormat, formatExtension, M4R_MAX_SECONDS } from './ui/export-formats';
export { type AudioExportSource, makeRoom, openAudioExportDialog } from './ui/export-operation';
export { applyExportFades } from './ui/export-plan';
export { encodeAs } from './ui/exporting';
export { formatOptions } from './ui/format-options';
export { readParamValues, renderParamField, renderParamFields } from './ui/param-fields';
export { endVoices, loadVoiceModel, phonemesOf, speakPiper, speakText } from './voices/speak';
export { inBackground, setLoudness } from './work/background';
export { copyChannels, SampleCopier } from './work/copy-samples';
export { giveBack } from './work/memory';
export { newChannels, type WorkOptions } from './work/windows';
