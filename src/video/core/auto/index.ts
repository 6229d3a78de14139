/** Captions, voices and cuts that make themselves. */
export { captionLane } from './captions/add-captions';
export { captionItems, isPortrait } from './captions/caption-items';
export { applyPauseCuts, canBeCut, levelsOf, type PausesFound, pauseRanges } from './cuts/pauses';
export { frameLevels, LEAST_SPEECH_RANGE, speechThreshold } from './cuts/speech-levels';
export { type FrameProbe, fastPlay, frameProbe } from './frames/frame-probe';
export { type FrameSample, histDistance } from './frames/frame-sample';
export { speechForEditor, vAutoCaptions, vRemovePauses } from './later';
export { type ListenOptions, mixPcm16k, noSpeechText, timelineWords } from './listen';
export { type TtsDialogOptions, type TtsSettings, ttsDialog } from './voice/dialog';
export { phonemize, ttsLoad } from './voice/kokoro';
export { type TtsResult, ttsMake, withoutSilence } from './voice/make-speech';
export { ttsChunks } from './voice/speech-text';
export * from './voice/voices';
