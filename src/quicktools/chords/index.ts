/** The chord progression generator. */
export { qtChords } from './dialog';
export { qtMidi } from './midi';
export { qtChordList } from './spelling';
