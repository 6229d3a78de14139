/** Loaded when cameras are first lined up. */
import { beforeExport, VX, vDraw, videoKeys, vOpenExport } from '../../../core';
import { renderAngleBar, updateAngleBar } from './bar';
import { followSession } from './session';
import { vMcDone, vMcSwitch } from './switches';

export { mcAuto } from './auto';
export { renderAngleBar } from './bar';
export { lagOf, soundEnv } from './levels';
export { vMulticam } from './line-up';
export { mcBySpeaker, switchPlan, vMcDone, vMcSwitch } from './switches';

export function installMulticam(): void {
  followSession(renderAngleBar);
  vDraw.extend('multicam', (next) => () => {
    next();
    updateAngleBar();
  });
  // What is exported is what was seen.
  const applied =
    <T>(next: () => T) =>
    () => {
      if (VX.mc) vMcDone();
      return next();
    };
  beforeExport.extend('multicam', applied);
  vOpenExport.extend('multicam', applied);
  videoKeys.add({
    id: 'angles',
    order: -1,
    keys: Array.from({ length: 9 }, (_, i) => String(i + 1)),
    when: () => Boolean(VX.mc),
    press: ({ key }) => vMcSwitch(Number(key) - 1),
    help: ['Play', '1 to 9', 'Switch to that camera'],
  });
}
