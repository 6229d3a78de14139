/** Stops the picture for a moment. */
import { showToast, withBusy } from '../../../shell';
import { vOutSize } from '../frame-size';
import { findItem, isImageClip, itemStart, mediaOf, newClip } from '../items';
import { openFrameSource } from '../media/frames/frame-source';
import { importMedia } from '../operations';
import { edit } from '../project/undo';
import { coveredPicture, fitBox, stabOffsetAt, steadied } from '../render';
import { vSelect } from '../selection';
import { holdClipTimes } from '../tables';
import { itemDur, kfValue, srcTime, v1At, xfAt } from '../time';
import type { MainClip } from '../types';
import { VX } from '../vx';
import { asItWas } from './along';
import { moveOthers } from './move-others';
import { splitItem } from './split';

const STILL_SECONDS = 2;
const AT_EDGE = 0.05;

/** The clip's picture at a time counted from its start, in full size, as a file. */
async function still(clip: MainClip, local: number, name: string): Promise<File> {
  const source = await openFrameSource(clip);
  try {
    const at = srcTime(clip, local);
    const frame = await source?.at(at);
    if (!frame) throw new Error('The clip shows no picture there.');
    const canvas = new OffscreenCanvas(frame.iw, frame.ih);
    // Faces are found by the source's time, which a photo hasn't: they must be gone from the picture itself.
    canvas.getContext('2d')?.drawImage(coveredPicture(clip, frame, at) ?? frame.img, 0, 0, frame.iw, frame.ih);
    return new File([await canvas.convertToBlob({ type: 'image/png' })], `${name} frame.png`, {
      type: 'image/png',
    });
  } finally {
    source?.close();
  }
}

/** The look of a clip at one moment, without its movement. */
function lookAt(clip: MainClip, local: number, frame: { width: number; height: number }): Partial<MainClip> {
  const held = structuredClone(clip);
  holdClipTimes(held, local);
  if (held.mask) {
    held.mask.x = kfValue(clip, 'mx', local, held.mask.x);
    held.mask.y = kfValue(clip, 'my', local, held.mask.y);
  }
  const { fit, framed, fx, key, efx, mask, turn, flipH, flipV, blend, nodes, seg } = held;
  const xf = xfAt(clip, local);
  const steady = stabOffsetAt(clip, srcTime(clip, local));
  if (steady) {
    const [width, height] = vOutSize('1080');
    xf.scale *= steady.z;
    const mode = fit === 'fill' ? 'fill' : 'fit';
    const box = fitBox(width, height, frame.width, frame.height, turn ?? 0, mode, xf);
    const { cx, cy } = steadied(box, steady, xf.crop, clip);
    xf.x = cx / width - 0.5;
    xf.y = cy / height - 0.5;
  }
  const look = { fit, framed, fx, key, efx, mask, turn, flipH, flipV, blend, nodes, seg, xf };
  return Object.fromEntries(Object.entries(look).filter(([, value]) => value !== undefined));
}

/** Puts two seconds of the frame at the playhead into the main track, as a photo. */
export async function vFreeze(): Promise<void> {
  const under = v1At(VX.time).a;
  const media = under && mediaOf(under.c);
  if (!under) return;
  if (media?.kind !== 'video' || isImageClip(under.c)) {
    showToast('Freeze frame works on video clips.');
    return;
  }
  const { id } = under.c;
  const local = Math.min(under.local, itemDur(under.c) - 0.001);
  let photo: Awaited<ReturnType<typeof importMedia>>;
  try {
    photo = await withBusy('Reading the frame', async () =>
      importMedia(await still(under.c, local, media.name)),
    );
  } catch {
    showToast("Couldn't read that frame.", 'warn');
    return;
  }
  // The project may have changed while the frame was read.
  const clip = findItem('v1', id);
  if (!clip) {
    showToast('The clip has gone meanwhile, so no frame was added.', 'warn');
    return;
  }
  const inside = local > AT_EDGE && local < itemDur(clip) - AT_EDGE;
  edit(() => {
    VX.media.set(photo.id, photo);
    const look = lookAt(clip, local, photo);
    const at = VX.v1.indexOf(clip);
    const t = itemStart('v1', clip) + local;
    const frozen: MainClip = { ...newClip(photo, 'v1'), ...look, in: 0, out: STILL_SECONDS };
    const isBehind = local > AT_EDGE;
    const others = asItWas(VX);
    // One with a speed ramp stays whole, and the frame comes after it, with the transition that leads on from there.
    const rest = inside && splitItem('v1', clip, t);
    const next = VX.v1[isBehind ? at + 1 : at];
    const before = next && itemStart('v1', next);
    if (isBehind && !rest) [clip.tr, frozen.tr] = [frozen.tr, clip.tr];
    VX.v1.splice(isBehind ? at + 1 : at, 0, frozen);
    const start = itemStart('v1', frozen);
    const end = start + STILL_SECONDS;
    // A transition beside it may share more or less with it than with the clip that was there.
    const behind = before ?? start;
    const moved = next ? itemStart('v1', next) - behind : STILL_SECONDS;
    const shifts = [
      { from: 0, to: start, start: 0, end: start, moved: 0 },
      { from: t, to: t, start, end, moved: start - t },
      { from: behind, to: Infinity, start: behind + moved, end: Infinity, moved },
    ];
    moveOthers(shifts, [], { before: others });
    vSelect({ kind: 'v1', id: frozen.id });
  });
  const place = inside && clip.ramp ? " after the whole clip, since its speed ramp can't be split" : '';
  showToast(`Freeze frame added (2 s)${place}`);
}
