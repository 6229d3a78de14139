/** Sounds, free media and the user's own files for the open video. */
export { vSounds } from './add-sound';
export { addMusicCredit } from './credits';
