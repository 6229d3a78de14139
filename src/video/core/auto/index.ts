/** Captions, voices and cuts that make themselves. */
export { captionLane } from './captions/add-captions';
export { type CaptionMode, captionItems, isPortrait, type SpokenLine } from './captions/caption-items';
export { applyPauseCuts, type PausesFound, pauseRanges } from './cuts/pauses';
export { frameLevels, speechThreshold } from './cuts/speech-levels';
export { type FrameProbe, fastPlay, frameProbe } from './pictures/frame-probe';
export { type FrameSample, histDistance } from './pictures/frame-sample';
