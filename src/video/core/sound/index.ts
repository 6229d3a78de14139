/** The project's sound: rendering, mixing, volume lines, meter, beats. */
export { findBeats, vBeatPulse, vBeats, vFitToBeat } from './beats';
export { estimateLoudness, gainToTarget, normalizeTo, softClip } from './loudness';
export { MTR, updateMeter } from './meter';
export { eqProcess, isRendered } from './shape';
