/** Drawing frames: clips, transitions, overlays, texts. */
export { adjustBox } from './adjust';
export { clipBox, clipTransform } from './clip';
export { drawMainTrack } from './compose';
export { coveredPicture } from './covered';
export { drawTexts } from './draw-text';
export * from './fit-box';
export { applyClipMask } from './mask';
export { beatPulse, shakeNoise, stabOffsetAt } from './motion';
export { cleanScratch, SCRATCH, scratchCanvas } from './scratch';
export { drawShape } from './shapes';
export { type TextBox, textBox } from './text-box';
export {
  KEYWORD_PATTERN,
  LETTER_ANIMS,
  layoutText,
  TEXT_SIZES,
  type TextLayout,
  textFrame,
} from './text-layout';
export { crossfade, drawIncoming, drawOutgoing } from './transitions';
