/** Speech as text, and other voices. */
export { qtTranscribe } from './transcribe-dialog';
export { qtVoiceChanger } from './voice-dialog';
export { qtVoiceRender } from './voice-render';
