/** The project's sound: rendering, mixing, volume lines, meter, beats. */
export { ensureBeats, vBeatPulse, vBeats, vFitToBeat } from './beats';
export { duckEnvelope, duckGain } from './duck';
export { estimateLoudness, gainToTarget, normalizeTo, softClip } from './loudness';
export { MTR, updateMeter } from './meter';
export { loadPeaks } from './peaks';
export { audioPlan, clipAudioPlan } from './plans';
export { forgetSounds, renderClipSound } from './render-clip';
export { eqProcess, hasEqOrComp, isRendered } from './shape';
export { volumeDragStart, volumeLineSvg } from './volume-line';
