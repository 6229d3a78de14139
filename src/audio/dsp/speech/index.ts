/** Speech as words with their times. */
export * from './captions';
export * from './choice';
export { bytesToBase64, transcribeCloud } from './cloud';
export { speechFailureText } from './failure-text';
export { endsSentence, sentencesOf } from './sentences';
export * from './srt';
export * from './transcribe';
export { fillersIn, LANG_CODES } from './words';
