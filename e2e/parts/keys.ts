/** Runs in the page: the song of the piano roll without its view. */
export { heardDetuning, heardLevels } from '../../scripts/heard-notes';
export { INSTR } from '../../src/music/keys/instruments/bank';
export { ksLoadSamples, ksPreloadInstruments } from '../../src/music/keys/instruments/samples';
export { installKeyboard, ksConnectMidi, ksToggleRecord } from '../../src/music/keys/keyboard';
export { ksStop } from '../../src/music/keys/playback';
export { ksRenderOffline, renderStems } from '../../src/music/keys/render';
export { ksAddPart, ksUndo } from '../../src/music/keys/song';
export { KS } from '../../src/music/keys/state';
export { liveOutput } from '../../src/music/live-output';
