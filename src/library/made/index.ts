export type { MadeMusic, MusicEntry, MusicFile, MusicVariant, SoundEntry, SoundKind } from './entries';
export { MUSIC } from './music';
export { previewFile, previewSound, stopPreview } from './preview';
export { libRender } from './render';
export { renderCache } from './render-cache';
export { SFX } from './sounds';
