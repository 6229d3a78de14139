/** Finds the camera files again that a project's edit copies were made from. */
import { counted, pickFiles, showToast } from '../../../../shell';
import { type MediaRecord, VX } from '../../../core';

const CAMERA_FILES = 'video/*,.mxf,.mov,.mts,.m2ts,.avi,.mkv,.r3d,.braw';
const MOST_NAMES = 3;

/** Those whose edit copy is used although there is a better file somewhere. */
export const unlinkedMedia = (): MediaRecord[] =>
  [...VX.media.values()].filter(({ pro, proFile }) => pro && !proFile);

export async function relinkCameraFiles(): Promise<void> {
  const media = unlinkedMedia();
  if (media.length === 0) {
    showToast('All camera files are linked.');
    return;
  }
  const files = await pickFiles({ accept: CAMERA_FILES });
  if (files.length === 0) return;
  let linked = 0;
  for (const one of media) {
    const name = one.pro?.name.toLowerCase();
    const file = files.find((picked) => picked.size > 0 && picked.name.toLowerCase() === name);
    if (!file) continue;
    one.proFile = file;
    linked++;
  }
  if (linked > 0) {
    const all = counted(media.length, 'camera file');
    showToast(`Relinked ${linked} of ${all}. Masters now read them at full quality.`);
    return;
  }
  const names = media.slice(0, MOST_NAMES).map(({ pro }) => pro?.name);
  const more = media.length > MOST_NAMES ? '…' : '';
  showToast(`None of those match. Pick ${names.join(', ')}${more}.`, 'warn');
}
