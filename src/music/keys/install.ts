/** Makes the piano roll known to the rest of the program. */
import { players } from '../../shell';
import { ksStop } from './playback';

export function installKeys(): void {
  players.add({ id: 'keys', staysIn: (view) => view === 'keys', stop: ksStop });
}
