/** Brings the view in line with the clips. */
import { drawView } from '../../shell';
import { fitTexts } from '../fit-texts';
import { drawBars } from './bar-drawing';
import { fillPictures } from './card-pictures';
import { ckStopPreview, drawPreview, previewTime, seekPreview, sizePreview } from './preview';
import { ckProject } from './project';
import { CK, selectedClip } from './state';

/** Shows the list, and draws the pictures that its cards lack. */
export function ckRenderList(): void {
  drawView('clips');
  void fillPictures();
}

/** Builds the preview anew from the selected clip. */
export function rebuildPreview(): void {
  const clip = selectedClip();
  const project = clip ? ckProject(clip) : null;
  CK.proj = project;
  // Its fonts may still be on their way.
  if (project) void fitTexts(project).then(() => CK.proj === project && drawPreview());
}

/** Selects a clip, or none; the preview begins anew unless its time is kept. */
export function ckSelect(id: number | null, keepTime = false): void {
  ckStopPreview();
  CK.sel = id;
  rebuildPreview();
  drawView('clips');
  if (!CK.media) return;
  sizePreview();
  drawBars();
  seekPreview(keepTime ? previewTime() : 0);
}

export function ckRender(): void {
  ckRenderList();
  ckSelect(CK.sel, true);
}
