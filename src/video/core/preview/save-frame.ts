/** The frame at the playhead as a picture, from the original files and in full size. */
import { formatTime, saveBlob, showToast, withBusy } from '../../../shell';
import { vOutSize } from '../frame-size';
import { openFrameSource } from '../media/frames/frame-source';
import { compose, exportedDocument, prepareRender } from '../operations';
import { srcTime, visibleAt } from '../time';
import type { FrameImage, FrameSource, ItemId } from '../types';
import { VX } from '../vx';

async function exactFrame(t: number): Promise<Blob> {
  const [width, height] = vOutSize('1080');
  const sources: FrameSource[] = [];
  try {
    const project = exportedDocument();
    await prepareRender(project);
    const frames: Record<ItemId, FrameImage | null> = {};
    // A clip whose source can't be opened gets no entry, and the frame is composed without it.
    for (const [clip, local] of visibleAt(t, project)) {
      const source = await openFrameSource(clip);
      if (!source) continue;
      sources.push(source);
      // Each clip has a source of its own that is asked only once. A source closes its picture
      // when asked for another, so all of them stay usable until compose has drawn them.
      frames[clip.id] = await source.at(srcTime(clip, local));
    }
    const canvas = new OffscreenCanvas(width, height);
    const surface = canvas.getContext('2d');
    if (!surface) throw new Error('No canvas of this size.');
    compose(surface, width, height, t, frames, project);
    return await canvas.convertToBlob({ type: 'image/png' });
  } finally {
    // Runs after a failure too, and closes just those sources that were opened.
    for (const source of sources) source.close();
  }
}

/** Saves the frame at the playhead as a picture, from the original files. */
export async function saveFramePng(): Promise<void> {
  // Read once before the wait, so that picture and file name agree even if the playhead moves
  // meanwhile.
  const t = VX.time;
  try {
    const picture = await withBusy('Saving the frame', () => exactFrame(t));
    await saveBlob(`Frame ${formatTime(t, 0).replace(':', 'm')}s.png`, picture);
  } catch {
    showToast("Couldn't save this frame.", 'warn');
  }
}
