/** Runs in the page: the song of the piano roll without its view. */
export { detectPitch, midiToHz } from '../../src/audio/dsp';
export { INSTR } from '../../src/music/keys/instruments/bank';
export { ksPreloadInstruments } from '../../src/music/keys/instruments/samples';
export { installKeyboard, ksConnectMidi, ksToggleRecord } from '../../src/music/keys/keyboard';
export { ksEditKey } from '../../src/music/keys/operations';
export { ksStop } from '../../src/music/keys/playback';
export { ksRenderOffline, renderStems } from '../../src/music/keys/render';
export { ksAddPart, ksUndo } from '../../src/music/keys/song';
export { KS } from '../../src/music/keys/state';
export { liveOutput } from '../../src/music/live-output';
