import { autosave } from '../../../shell';
import { projSaveNow, vNewProject } from '../operations';
import { VX } from '../vx';

export const projectAutosave = autosave(async () => {
  // What was made before the last project was there gets its place when that is found.
  if (!VX.pid) await VX.loadP;
  if (VX.pid) await projSaveNow();
  else await vNewProject(VX.pname, true);
});

/** Called after each change of the project. */
export const vSaveSoon = projectAutosave.soon;
