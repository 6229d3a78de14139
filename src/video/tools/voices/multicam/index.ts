/** Loaded when cameras are first lined up. */
import { listen } from '../../../../shell';
import {
  beforeExport,
  openDocument,
  VX,
  vDraw,
  videoKeys,
  vNewProject,
  vOpenExport,
  vOpenProject,
} from '../../../core';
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
  // What is exported is what was seen, and so is what another project takes the place of.
  const applied =
    <Given extends unknown[], T>(next: (...given: Given) => T) =>
    (...given: Given): T => {
      if (VX.mc) vMcDone();
      return next(...given);
    };
  beforeExport.extend('multicam', applied);
  vOpenExport.extend('multicam', applied);
  vOpenProject.extend('multicam', applied);
  vNewProject.extend('multicam', applied);
  openDocument.extend('multicam', applied);
  listen(window, 'beforeunload', (event) => {
    if (VX.mc && VX.mc.cuts.length > 0) event.preventDefault();
  });
  videoKeys.add({
    id: 'angles',
    order: -1,
    keys: Array.from({ length: 9 }, (_, i) => String(i + 1)),
    when: () => Boolean(VX.mc),
    press: ({ key }) => vMcSwitch(Number(key) - 1),
    help: ['Play', '1 to 9', 'Switch to that camera'],
  });
}
