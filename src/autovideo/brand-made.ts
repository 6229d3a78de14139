import { applyBrandToNewProject, vRefresh } from '../video/core';

/** A video that made itself has just been opened: it gets the brand as others do, where the user wants that. */
export async function brandMade(): Promise<void> {
  if (!applyBrandToNewProject.provided) return;
  // Without its logo the video is there, too.
  await applyBrandToNewProject().catch(() => {});
  vRefresh();
}
