/** Effects on the open clip. */
import { players, publish } from '../../../shell';
import { openFx } from '../operations';
import { applyFx } from './apply';
import { installFxDialog } from './dialog';
import { stopFxPreview } from './preview';
import { installRack } from './rack';

export function installEffects(): void {
  installFxDialog();
  installRack();
  players.add({ id: 'fxPreview', staysIn: (view) => view === 'audio', stop: () => stopFxPreview() });
  publish('__velmoran', { openFx, applyFx });
}
