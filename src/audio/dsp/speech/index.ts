/** Speech as words with their times. */
export * from './captions';
export * from './choice';
export { bytesToBase64, transcribeCloud } from './cloud';
export * from './srt';
export * from './transcribe';
export { endsSentence, FILLER_RE, LANG_CODES } from './words';
