/** Editing the video by its words. Loaded when the transcript is first shown. */
export { vTrDelete } from './cut';
export { hesitationRanges, vRemoveFillers } from './fillers';
export { highlightCurrentWord, installTranscriptPanel, vTrRender } from './panel';
export { vReadSpeech } from './read';
