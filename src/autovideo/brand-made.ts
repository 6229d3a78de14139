import { applyBrandToNewProject, VX, vRefresh } from '../video/core';
import { clearLogo, fitTexts } from './fit-texts';

/** A video that made itself has just been opened: it gets the brand as others do, where the user wants that. */
export async function brandMade(): Promise<void> {
  if (!applyBrandToNewProject.provided) return;
  const { texts } = VX;
  try {
    await applyBrandToNewProject();
    // Captions may be larger in the brand's font. Another video may have been opened meanwhile.
    if (VX.texts === texts) {
      await fitTexts(VX);
      clearLogo(VX);
    }
  } catch {
    // Without its logo the video is there, too.
  }
  vRefresh();
}
