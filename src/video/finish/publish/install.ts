/** Checking a video before it is posted, posting it, keeping it in the cloud, and asking friends what they think. */
import { later, publish } from '../../../shell';
import { exportMenu, VX, videoTools } from '../../core';

const check = later(() => import('./check'));

export function installPublish(): void {
  const vCheck = check.fn('vCheck');
  exportMenu.add({
    id: 'check',
    order: 100,
    group: 'check',
    icon: 'check2',
    label: 'Check before posting…',
    run: () => void vCheck(),
  });
  videoTools.add(
    {
      id: 'vCheckB',
      place: 'check',
      icon: 'check2',
      label: 'Check',
      title: 'Check before posting',
      press: () => void vCheck(),
      on: 'content',
      dock: [1500, 'Check'],
    },
    {
      id: 'vSafeB',
      place: 'picture',
      order: 800,
      icon: 'frame',
      title: 'Safe zones: what apps cover with their buttons',
      name: () => 'Safe zones',
      press: check.fn('safeZoneMenu'),
      pressed: () => Boolean(VX.safe),
    },
  );
  publish('__velmoranPlus', { vCheck, vSafeDraw: check.fn('vSafeDraw') });
}
