/** The picture, playing it, its handles and the keyboard. */
export { fitPreview, type PreviewFrames, withShownFrames } from './frames';
export { gizmoBox } from './gizmo';
export { vPlay } from './playback';
export { releasePlayers } from './pool';
export { saveFramePng } from './save-frame';
