/** Makes the piano roll known to the rest of the program. */
import { players, publish } from '../../shell';
import { INSTR } from './instruments/bank';
import { installKeyboard } from './keyboard';
import { installMixer } from './mixer/mixer';
import { ksStop } from './playback';
import { ksRenderOffline } from './render';
import { KS } from './state';

export function installKeys(): void {
  players.add({ id: 'keys', staysIn: (view) => view === 'keys', stop: ksStop });
  installKeyboard();
  installMixer();
  publish('__keys', { KS, INSTR, ksRenderOffline });
}
