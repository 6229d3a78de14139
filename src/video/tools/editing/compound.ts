/** Compound clips: several items rendered into one clip, which remembers them. */
import { hintText, isCancel, showToast, withProgress } from '../../../shell';
import {
  changePace,
  edit,
  followClips,
  frameRate,
  type ItemId,
  type ItemOnlyRef,
  importMade,
  insideOf,
  isCover,
  type LanedItem,
  type MainClip,
  type MediaRecord,
  mainTrackEnd,
  mediaOf,
  mixedLater,
  moveWithClips,
  newClip,
  nextItemId,
  partBetween,
  selAll,
  trackSwitch,
  transitionOverlap,
  UNDO_ACTION,
  type UndoSnapshot,
  type VideoDocument,
  VX,
  v1Starts,
  vDuration,
  vExportRun,
  vSelect,
  vSyncLinks,
} from '../../core';
import { type Inside, insideBetween } from './nest-part';

/** Less than this is rounding. */
const SAME = 0.01;

let count = 0;

/** The next one that no file of the project has. */
function freeName(): string {
  const taken = new Set([...VX.media.values()].map(({ name }) => name));
  do count++;
  while (taken.has(`Compound clip ${count}`));
  return `Compound clip ${count}`;
}

const noTransition = (): MainClip['tr'] => ({ type: 'none', dur: 0 });

/** The timeline inside a compound clip; none for other media. */
export function nestOf(clip: MainClip): UndoSnapshot | undefined {
  return VX.media.get(clip.mediaId!)?.nest;
}

interface Nest {
  /** The items, counted from the start of the first clip. */
  inside: Inside;
  /** The same in the project, with the sounds that belong to the clips. */
  ids: ReadonlySet<ItemId>;
  first: number;
  last: MainClip;
  /** Where it begins in the project, and where it ends. */
  start: number;
  end: number;
  /** Up to where sounds go with it: they go on under what follows, but not into nothing. */
  soundEnd: number;
}

/** None when the clips don't stand side by side; the user is told what is missing. */
export function gather(chosen: readonly ItemOnlyRef[]): Nest | null {
  const ids = new Set(chosen.map(({ id }) => id));
  const run = VX.v1.filter(({ id }) => ids.has(id));
  if (run.length === 0 || chosen.length < 2) {
    showToast('Select two or more clips on the main track first (Shift+click or drag a box).');
    return null;
  }
  const first = VX.v1.indexOf(run[0]!);
  if (run.some((clip, i) => VX.v1[first + i] !== clip)) {
    showToast('Pick clips that sit next to each other.');
    return null;
  }
  for (const sound of VX.audio) if (sound.link !== undefined && ids.has(sound.link)) ids.add(sound.id);
  const v1 = structuredClone(run);
  v1.at(-1)!.tr = noTransition();
  const start = v1Starts()[first] ?? 0;
  const end = start + mainTrackEnd({ ...VX, v1 });
  // It lasts as long as its clips, whatever else lies over their ends.
  const soundEnd = vDuration() > end + SAME ? end : Infinity;
  const within = <I extends LanedItem>(items: readonly I[], to = end) =>
    items
      .filter(({ id }) => ids.has(id))
      .flatMap((item) => partBetween(item, start, to))
      .map((item) => ({ ...item, start: item.start - start }));
  const inside = { v1, ovl: within(VX.ovl), texts: within(VX.texts), audio: within(VX.audio, soundEnd) };
  return { inside, ids, first, last: run.at(-1)!, start, end, soundEnd };
}

/** Lanes that are hidden or silent stay so. The main track's own switch is for the finished clip. */
export function laneSwitches(): VideoDocument['tracks'] {
  const own = [trackSwitch('hide', 'v1'), trackSwitch('mute', 'v1')];
  return Object.fromEntries(Object.entries(VX.tracks).filter(([name]) => !own.includes(name)));
}

type Look = Pick<VideoDocument, 'aspect' | 'bg'>;

/** None when it can't be rendered, and the user has been told why. */
function renderNest(
  name: string,
  inside: Inside,
  start: number,
  { aspect, bg }: Look = VX,
): Promise<MediaRecord | null> {
  return withProgress(`Making ${name}`, async (ui, signal) => {
    // What the mixer and the levels for broadcast do comes later, to the finished clip.
    const kept = { aspect, bg, markers: [], inPt: null, outPt: null };
    const part = { ...VX, ...inside, ...kept, tracks: laneSwitches(), legal: false };
    const file = await vExportRun(
      {
        ...{ name, res: '1080', fps: frameRate(), q: 'max', codec: 'avc', returnBlob: true },
        ...{ ui, label: 'Rendering', isCancelled: () => signal.aborted },
      },
      mixedLater(part, start),
    );
    if (!(file instanceof Blob)) return null;
    const media = await importMade(new File([file], `${name}.mp4`, { type: 'video/mp4' }), signal);
    media.nest = JSON.stringify({ ...inside, ...kept, tracks: {} });
    return media;
  });
}

export async function makeCompoundClip(): Promise<void> {
  vSyncLinks();
  const nest = gather(selAll());
  if (!nest) return;
  const name = freeName();
  let made: MediaRecord | null;
  try {
    made = await renderNest(name, nest.inside, nest.start);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't make the compound clip.", 'warn');
    return;
  }
  if (!made) return;
  const media = made;
  const { ids, first, last, start, end, soundEnd } = nest;
  edit(() => {
    const into = transitionOverlap(first - 1);
    const outOf = transitionOverlap(VX.v1.indexOf(last));
    // A short clip shares less with its neighbours than its transitions say. In a longer one all that follows would move.
    const before = VX.v1[first - 1];
    if (before && into > 0) before.tr = { ...before.tr, dur: into };
    if (outOf > 0) last.tr = { ...last.tr, dur: outOf };
    VX.media.set(media.id, media);
    const clip = newClip(media, 'v1');
    // The file may be a part of a frame longer, and all that follows would come later.
    clip.out = Math.min(clip.out, end - start);
    clip.tr = structuredClone(last.tr);
    VX.v1 = [...VX.v1.slice(0, first), clip, ...VX.v1.slice(first).filter(({ id }) => !ids.has(id))];
    const outside = <I extends LanedItem>(item: I): I[] => {
      if (!ids.has(item.id)) return [item];
      const to = 'fit' in item || 'dur' in item ? end : soundEnd;
      // In a transition the neighbour is seen, too, with what is hidden in it.
      const isHidden = 'fit' in item && isCover(item);
      const parts = [
        ...partBetween(item, 0, isHidden ? start + into : start),
        ...partBetween(item, isHidden ? end - outOf : to, Infinity),
      ];
      return parts.map((part) => {
        const { link, ...rest } = part as I & { link?: ItemId };
        return { ...rest, id: nextItemId() } as I;
      });
    };
    VX.ovl = VX.ovl.flatMap(outside);
    VX.texts = VX.texts.flatMap(outside);
    VX.audio = VX.audio.flatMap(outside);
    vSelect({ kind: 'v1', id: clip.id });
  });
  showToast(
    hintText(`${name} made. Right-click it and pick Open compound clip to change what is inside.`),
    '',
    UNDO_ACTION,
  );
}

/**
 * Makes the compound clips of the timeline anew in which `change` changes something, as it answers. Gives the new file of
 * each old one, which lies among the project's files but isn't used yet.
 */
export async function renewCompoundClips(
  change: (inside: Inside) => boolean,
): Promise<ReadonlyMap<MediaRecord, MediaRecord>> {
  const renewed = new Map<MediaRecord, MediaRecord>();
  const renew = async (media: MediaRecord): Promise<void> => {
    const fields = insideOf(media);
    // One that lies in another and on the timeline, too, is made once.
    if (!fields || renewed.has(media)) return;
    const { v1 = [], ovl = [], texts = [], audio = [], aspect = VX.aspect, bg = VX.bg } = fields;
    const inside = { v1, ovl, texts, audio };
    let isChanged = change(inside);
    for (const item of [...v1, ...ovl]) {
      const other = mediaOf(item);
      if (!other?.nest) continue;
      await renew(other);
      const now = renewed.get(other);
      if (!now) continue;
      item.mediaId = now.id;
      isChanged = true;
    }
    if (!isChanged) return;
    const at = VX.v1.findIndex(({ mediaId }) => mediaId === media.id);
    const made = await renderNest(media.name, inside, v1Starts()[at] ?? 0, { aspect, bg }).catch(() => null);
    if (!made) {
      showToast(`“${media.name}” wasn't made anew and still shows what it did.`, 'warn');
      return;
    }
    made.name = media.name;
    VX.media.set(made.id, made);
    renewed.set(media, made);
  };
  const shown = new Set([...VX.v1, ...VX.ovl].map((clip) => mediaOf(clip)));
  for (const media of shown) if (media) await renew(media);
  return renewed;
}

/** What is inside comes back as it was filmed. What lies over the clip goes along, to the same pictures. */
function atOwnPace(clip: MainClip): void {
  if (clip.speed === 1 && !clip.ramp && !clip.rev) return;
  const follow = followClips();
  changePace(clip, () => {
    clip.speed = 1;
    delete clip.ramp;
    delete clip.rev;
  });
  follow();
}

/** Puts what is inside back in its place, as far as the clip still shows it. */
export function openCompoundClip(clip: MainClip): void {
  const media = mediaOf(clip);
  const fields = media && insideOf(media);
  if (!fields) return;
  edit(() => {
    atOwnPace(clip);
    const whole = { v1: [], ovl: [], texts: [], audio: [], ...fields };
    const { v1, ovl, texts, audio } = insideBetween(whole, clip.in, clip.out, VX);
    const at = VX.v1.findIndex(({ id }) => id === clip.id);
    const start = v1Starts()[at] ?? 0;
    const ids = new Map([...v1, ...ovl, ...texts, ...audio].map(({ id }) => [id, nextItemId()]));
    const renewed = <I extends { id: number }>(items: readonly I[]) =>
      items.map((item) => ({
        ...item,
        id: ids.get(item.id)!,
        ...('link' in item && typeof item.link === 'number' && { link: ids.get(item.link) }),
      }));
    const later = <I extends { id: number; start: number }>(items: readonly I[]) =>
      renewed(items).map((item) => ({ ...item, start: Math.max(0, item.start + start) }));
    const clips = renewed(v1);
    if (clips.length > 0) clips.at(-1)!.tr = structuredClone(VX.v1[at]!.tr);
    const behind = v1Starts()[at + 1];
    VX.v1 = [...VX.v1.slice(0, at), ...clips, ...VX.v1.slice(at + 1)];
    if (behind !== undefined) moveWithClips(behind, v1Starts()[at + clips.length]! - behind, VX);
    VX.ovl.push(...later(ovl));
    VX.texts.push(...later(texts));
    VX.audio.push(...later(audio));
    vSelect(clips[0] ? { kind: 'v1', id: clips[0].id } : null);
  });
  showToast(
    'Opened in place. Select the clips again and make a compound clip when you are done.',
    '',
    UNDO_ACTION,
  );
}
