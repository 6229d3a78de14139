/** Effects on the open clip. */
import { players, publish } from '../../../shell';
import { applyFx } from './apply';
import { openFx } from './dialog';
import { stopFxPreview } from './preview';
import { installRack } from './rack';

/**
 * Registers the effect preview among the players, as one that stays in the audio view only, and
 * publishes opening and applying effects.
 */
export function installEffects(): void {
  installRack();
  players.add({ id: 'fxPreview', staysIn: (view) => view === 'audio', stop: () => stopFxPreview() });
  publish('__velmoran', { openFx, applyFx });
}
