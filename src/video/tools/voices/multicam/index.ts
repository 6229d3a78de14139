/** Loaded when cameras are first lined up. */
import { listen } from '../../../../shell';
import { exportedDocument, openDocument, VX, vDraw, videoKeys, vNewProject, vOpenProject } from '../../../core';
import { renderAngleBar, updateAngleBar } from './bar';
import { followSession } from './session';
import { throughSwitches, vMcDone, vMcSwitch } from './switches';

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
  // What another project takes the place of is kept as it was seen.
  const applied =
    <Given extends unknown[], T>(next: (...given: Given) => T) =>
    (...given: Given): T => {
      // The open session is made into shots before `next` replaces the project, since `vMcDone`
      // edits the project that is in `VX` at that moment.
      if (VX.mc) vMcDone();
      return next(...given);
    };
  // An export during a session gets the cameras already cut into shots, while the session and its
  // clips in `VX` stay as they are.
  exportedDocument.extend('multicam', (next) => () => throughSwitches(next()));
  vOpenProject.extend('multicam', applied);
  vNewProject.extend('multicam', applied);
  openDocument.extend('multicam', applied);
  listen(window, 'beforeunload', (event) => {
    // Leaving the page is questioned only once there is a cut to lose.
    if (VX.mc && VX.mc.cuts.length > 0) event.preventDefault();
  });
  videoKeys.add({
    id: 'angles',
    order: -1,
    keys: Array.from({ length: 9 }, (_, i) => String(i + 1)),
    when: () => Boolean(VX.mc),
    // Key 1 means index 0. With three cameras, key 7 gives index 6, which `vMcSwitch` ignores.
    press: ({ key }) => vMcSwitch(Number(key) - 1),
    help: ['Play', '1 to 9', 'Switch to that camera'],
  });
}
