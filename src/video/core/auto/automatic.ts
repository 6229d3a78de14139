/** What is loaded when somebody first lets the program listen, speak or look for cuts. */
export { autoCaptionsDialog } from './captions/auto-captions';
export { applyPauseCuts, forgetLevels, pauseRanges } from './cuts/pauses';
export { removePausesDialog } from './cuts/remove-pauses';
export { splitScenes } from './cuts/split-scenes';
export { fastPlay, frameProbe } from './frames/frame-probe';
export { scanVideo } from './frames/sample-video';
export { ttsDialog } from './voice/dialog';
export { ttsMake } from './voice/make-speech';
export { speechForEditor, voiceFromText } from './voice/voice-from-text';
export { recordVoice } from './voiceover';
