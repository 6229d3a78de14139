/** Puts the cameras of one scene over each other, so that all show the same moment. */
import { isCancel, isTouchScreen, showToast, withBusy } from '../../../../shell';
import {
  deleteItems,
  edit,
  type ItemRef,
  isPictureKind,
  itemsOf,
  type MediaRecord,
  mediaOf,
  newClip,
  nextItemId,
  normItem,
  selAll,
  VX,
  vPause,
  vSeek,
} from '../../../core';
import { lagOf, soundEnv } from './levels';
import { beginSession, type MulticamAngle } from './session';

/** What of the whole the listening takes. */
const LISTENING = 0.6;

interface Camera {
  media: MediaRecord;
  /** Seconds by which it began after the main one. */
  late: number;
}

/** The longest one first. */
async function lineUp(cameras: readonly MediaRecord[]): Promise<Camera[]> {
  return withBusy(
    'Lining up the angles by sound',
    async ({ progress }, signal) => {
      // On equal lengths the earlier one stays the main camera. `reduce` has no starting value, so
      // the list mustn't be empty; `vMulticam` lets at least two through.
      const main = cameras.reduce((longest, media) => (media.duration > longest.duration ? media : longest));
      const sorted = [main, ...cameras.filter((media) => media !== main)];
      const heard: Float32Array[] = [];
      for (const [i, media] of sorted.entries()) {
        const tell = (fraction: number) => progress((LISTENING * (i + fraction)) / sorted.length);
        // A silent file gives no envelope. The single zero in its place correlates to zero
        // everywhere, so `lagOf` finds no lag and the camera starts together with the main one.
        heard.push((await soundEnv(media, tell, signal)) ?? new Float32Array(1));
      }
      return sorted.map((media, i) => ({ media, late: i === 0 ? 0 : lagOf(heard[0]!, heard[i]!) }));
    },
    { cancellable: true },
  );
}

function stack([main, ...others]: readonly Camera[], refs: readonly ItemRef[]): void {
  deleteItems(refs);
  const gid = nextItemId();
  const under = { ...newClip(main!.media, 'v1'), mc: gid };
  VX.v1.unshift(under);
  const angles: MulticamAngle[] = [{ id: under.id, mediaId: main!.media.id, kind: 'v1' }];
  // The -1 covers an empty overlay track, so the first added camera gets lane 0; otherwise it
  // takes the number after the highest lane in use.
  let lane = Math.max(-1, ...VX.ovl.map((clip) => clip.lane));
  for (const { media, late } of others) {
    lane++;
    // A camera that began 2.5 s late starts at 2.5 and plays from its beginning. One that began
    // 1.2 s early can't start before 0, so its first 1.2 s are skipped: `late` is -1.2 and `in`
    // becomes 1.2.
    const range = { id: nextItemId(), mediaId: media.id, in: Math.max(0, -late), out: media.duration };
    const place = { start: Math.max(0, late), lane, fit: 'fill', mute: true, inStep: true, mc: gid } as const;
    VX.ovl.push(normItem({ ...range, ...place }, 'ovl'));
    angles.push({ id: range.id, mediaId: media.id, kind: 'ovl', lane });
  }
  VX.sel = null;
  VX.msel = [];
  // The session comes last, as `beginSession` keeps it only if an overlay clip with its `gid` is
  // already in `VX`.
  beginSession({ gid, angles, cuts: [], cur: 0 });
}

const signed = (seconds: number) => `${seconds < 0 ? '−' : '+'}${Math.abs(seconds).toFixed(2)} s`;

export async function vMulticam(given: readonly ItemRef[] = selAll()): Promise<void> {
  const refs = given.filter(({ kind, id }) => {
    const clip = isPictureKind(kind) && itemsOf(kind).find((item) => item.id === id);
    return clip && mediaOf(clip)?.kind === 'video';
  });
  const clips = [...VX.v1, ...VX.ovl].filter(({ id }) => refs.some((ref) => ref.id === id));
  // Several clips of one file count as one camera, so two pieces of the same recording are not
  // enough.
  const cameras = [...new Set(clips.map((clip) => mediaOf(clip)!))];
  if (cameras.length < 2) {
    showToast('Select two or more video clips filmed at the same time.');
    return;
  }
  if (cameras.some(({ hasAudio }) => !hasAudio)) {
    showToast('Every angle needs its own sound to line them up.');
    return;
  }
  vPause();
  try {
    // The listening is over before the project is edited, so cancelling or failing there leaves
    // the clips as they were.
    const lined = await lineUp(cameras);
    edit(() => stack(lined, refs));
    vSeek(0, true);
    const lates = lined.slice(1).map(({ late }) => late);
    const offsets = lates.some((late) => late !== 0) ? ` (offsets ${lates.map(signed).join(', ')})` : '';
    const count = lined.length;
    const how = isTouchScreen() ? 'tap an angle' : `press 1–${count}`;
    showToast(`${count} angles lined up${offsets}. Play and ${how} to switch.`);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't line up these clips.", 'warn');
  }
}
