/** What can be done with a timeline item, in the order of its menu. */
import { showToast } from '../../../shell';
import { vRemovePauses, vSplitScenes } from '../auto/later';
import { lutHere } from '../edit/brought-along';
import { vDuplicateSel, videoClipboard } from '../edit/clipboard';
import { vFreeze } from '../edit/freeze';
import { unlinkSound, vDetachAudio } from '../edit/links';
import { vDeleteSel } from '../edit/remove';
import { vSplit } from '../edit/split';
import { isPictureKind, linkedSounds, OVERLAY_PLACE, vFind } from '../items';
import { vMulticam } from '../operations';
import { edit } from '../project/undo';
import { selAll } from '../selection';
import type { ItemMenuTarget, MenuRow } from '../tables';
import type { OverlayClip, SoundItem, TextItem, TimelineClip } from '../types';
import { defaultTextXf, defaultXf, VX } from '../vx';

type On = ItemMenuTarget;

/**
 * `n` is the size of the whole selection, not of the item under the pointer, so rows that act on
 * one item use this to stay off for a group.
 */
const isAlone = ({ n }: On) => n <= 1;
const isPicture = ({ kind }: On) => isPictureKind(kind);
const isMainVideo = (on: On) => isAlone(on) && on.kind === 'v1' && on.media?.kind === 'video';
/**
 * Tells only that the file has sound, not whether that sound already lies on a lane of its own.
 * Rows that care also check that `soundsOf` is empty.
 */
const hasOwnSound = ({ kind, media }: On) => isPictureKind(kind) && media?.kind === 'video' && media.hasAudio;
const soundsOf = (on: On): SoundItem[] => (isPicture(on) ? linkedSounds(on.item as TimelineClip) : []);

/** The sound that follows a picture: the item itself, or the first one of a clip. */
function linkedSound(on: On): SoundItem | undefined {
  // Texts end up here too and get `undefined`, because `soundsOf` gives an empty list for whatever
  // isn't a picture.
  if (on.kind !== 'audio') return soundsOf(on)[0];
  const sound = on.item as SoundItem;
  return sound.link === undefined ? undefined : sound;
}

/**
 * Cloned, so that later changes to the clip don't reach the clipboard. The table entry itself is
 * kept beside its key, for `pasteLook` to work from. A clip without `nodes` sets `undefined` here,
 * which clears those of an earlier copy.
 */
function copyLook({ item }: On): void {
  const clip = item as TimelineClip;
  videoClipboard.fx = structuredClone(clip.fx);
  videoClipboard.lut = clip.fx.lut ? VX.luts[clip.fx.lut] : undefined;
  videoClipboard.nodes = clip.nodes && structuredClone(clip.nodes);
  showToast('Look copied');
}

function pasteLook(): void {
  const { fx, lut, nodes } = videoClipboard;
  if (!fx) return;
  edit(() => {
    // The copied key isn't reused: `lutHere` gives the value for the entry that was copied, and a
    // look without one gets `null`.
    const look = { ...fx, lut: lut ? lutHere(lut) : null };
    for (const ref of selAll()) {
      const clip = vFind(ref) as Partial<TimelineClip> | null;
      // The selection may hold texts and other things without `fx`; they are passed over, and the
      // rest still get the look.
      if (!clip?.fx) continue;
      // A clone for each clip; with one shared object, a change to one clip would show on all of
      // them.
      clip.fx = structuredClone(look);
      // Adjustment layers have none.
      if (nodes && !(clip as OverlayClip).adj) clip.nodes = structuredClone(nodes);
      else delete clip.nodes;
    }
  });
}

function resetPlace({ kind, item }: On): void {
  edit(() => {
    if (kind === 'text') {
      (item as TextItem).xf = defaultTextXf();
    } else {
      const clip = item as OverlayClip;
      // Adjustment layers lie over the whole frame.
      const place = kind === 'ovl' && !clip.adj ? OVERLAY_PLACE : {};
      // The order of the spreads counts: defaults first, then the place for overlays, and the
      // clip's own crop last, so that the crop survives the reset.
      clip.xf = { ...defaultXf(), ...place, crop: clip.xf.crop };
    }
    // Empties the keyframes of every property, not just those of position and size.
    (item as TimelineClip).kf = {};
    delete (item as TimelineClip).motion;
  });
}

function enhance({ item }: On): void {
  edit(() => {
    const { afx } = item as SoundItem;
    afx.enhance = !afx.enhance;
  });
}

/**
 * With three items selected `several('Delete')` reads "Delete 3 items", with one just "Delete".
 */
const several = (what: string) => (on: On) => (on.n > 1 ? `${what} ${on.n} items` : what);
const isEnhanced = ({ item }: On) => (item as Partial<SoundItem>).afx?.enhance === true;
const picturesSelected = () => selAll().filter(({ kind }) => isPictureKind(kind)).length;

export const ITEM_MENU: readonly MenuRow<On>[] = [
  {
    id: 'split',
    order: 100,
    group: 'edit',
    icon: 'cut',
    label: 'Split at playhead',
    shortcut: 'S',
    enabled: isAlone,
    run: () => vSplit(),
  },
  {
    id: 'duplicate',
    order: 200,
    group: 'edit',
    icon: 'copy',
    label: several('Duplicate'),
    shortcut: 'Ctrl+D',
    run: () => vDuplicateSel(),
  },
  {
    id: 'delete',
    order: 300,
    group: 'edit',
    icon: 'del',
    label: several('Delete'),
    shortcut: 'Del',
    // Wrapped, because the menu target must not arrive as the first argument: `vDeleteSel` takes
    // that as the flag for closing the gap, and an object would count as true.
    run: () => vDeleteSel(),
  },
  {
    id: 'ripple',
    order: 400,
    group: 'edit',
    icon: 'del',
    label: 'Delete and close the gap',
    shortcut: 'Shift+Del',
    run: () => vDeleteSel(true),
  },
  {
    id: 'multicam',
    order: 500,
    group: 'sound',
    icon: 'scenes',
    label: ({ n }) => `Multicam: line up ${n > 1 ? `${n} ` : ''}angles by sound`,
    shown: () => vMulticam.provided,
    // `n` counts texts and sounds as well, so a clip and a sound give 2 but only one picture, and
    // the row stays off.
    enabled: ({ n }) => n > 1 && picturesSelected() > 1,
    run: () => void vMulticam(),
  },
  {
    id: 'detach',
    order: 600,
    group: 'sound',
    icon: 'fx_amplify',
    label: 'Detach sound',
    shortcut: 'A',
    // A clip that already has a linked sound is refused, so its sound can't be detached a second
    // time.
    enabled: (on) => isAlone(on) && hasOwnSound(on) && soundsOf(on).length === 0,
    run: ({ kind, item }) => vDetachAudio({ kind, id: item.id }),
  },
  {
    id: 'unlink',
    order: 700,
    group: 'sound',
    icon: 'link',
    label: 'Unlink sound from picture',
    // Works from either side: on the sound itself, or on the picture it follows.
    enabled: (on) => isAlone(on) && linkedSound(on) !== undefined,
    run(on) {
      const sound = linkedSound(on);
      if (sound) unlinkSound(sound);
    },
  },
  {
    id: 'copyLook',
    order: 800,
    group: 'sound',
    icon: 'copy',
    label: 'Copy look',
    enabled: (on) => isAlone(on) && isPicture(on),
    run: copyLook,
  },
  {
    id: 'pasteLook',
    order: 900,
    group: 'sound',
    icon: 'paste',
    label: ({ n }) => (n > 1 ? 'Paste look to selected' : 'Paste look'),
    // Only the item under the pointer has to be a picture; `pasteLook` then goes through the whole
    // selection.
    enabled: (on) => isPicture(on) && videoClipboard.fx !== undefined,
    run: pasteLook,
  },
  {
    id: 'resetPlace',
    order: 1000,
    group: 'sound',
    icon: 'fx_fadein',
    label: 'Reset position and size',
    enabled: (on) => isAlone(on) && on.kind !== 'audio',
    run: resetPlace,
  },
  {
    id: 'freeze',
    order: 1100,
    group: 'sound',
    icon: 'freeze',
    label: 'Freeze frame',
    shortcut: 'F',
    enabled: isMainVideo,
    run: () => void vFreeze(),
  },
  {
    id: 'scenes',
    order: 1200,
    group: 'sound',
    icon: 'scenes',
    label: 'Split at scene changes',
    enabled: isMainVideo,
    run: ({ item }) => void vSplitScenes(item as TimelineClip),
  },
  {
    id: 'pauses',
    order: 1300,
    group: 'sound',
    icon: 'silence',
    label: 'Remove pauses…',
    enabled: (on) => isMainVideo(on) && hasOwnSound(on),
    run: () => vRemovePauses(),
  },
  {
    id: 'enhance',
    order: 1400,
    group: 'sound',
    icon: 'fx_enhance',
    label: (on) => (isEnhanced(on) ? 'Turn off Enhance voice' : 'Enhance voice'),
    // Once the sound of a clip lies on its own lane, the clip no longer offers this, and the
    // linked sound does instead.
    enabled: (on) => isAlone(on) && (on.kind === 'audio' || (hasOwnSound(on) && soundsOf(on).length === 0)),
    run: enhance,
  },
];
