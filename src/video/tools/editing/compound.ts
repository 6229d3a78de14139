/** Compound clips: several items rendered into one clip, which remembers them. */
import { hintText, isCancel, showToast, withProgress } from '../../../shell';
import {
  edit,
  frameRate,
  type ItemOnlyRef,
  importMade,
  type MainClip,
  type MediaRecord,
  mixedLater,
  newClip,
  nextItemId,
  readState,
  selAll,
  UNDO_ACTION,
  type UndoSnapshot,
  VX,
  v1Starts,
  vExportRun,
  vSelect,
} from '../../core';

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
  inside: Pick<typeof VX, 'v1' | 'ovl' | 'texts' | 'audio'>;
  first: number;
  last: MainClip;
  /** Where it begins in the project. */
  start: number;
}

/** None when the clips don't stand side by side; the user is told what is missing. */
function gather(chosen: readonly ItemOnlyRef[]): Nest | null {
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
  const start = v1Starts()[first] ?? 0;
  const moved = <I extends { id: number; start: number }>(items: readonly I[]) =>
    structuredClone(items.filter(({ id }) => ids.has(id))).map((item) => ({
      ...item,
      start: item.start - start,
    }));
  const v1 = structuredClone(run);
  v1.at(-1)!.tr = noTransition();
  const inside = { v1, ovl: moved(VX.ovl), texts: moved(VX.texts), audio: moved(VX.audio) };
  return { inside, first, last: run.at(-1)!, start };
}

/** None when it can't be rendered, and the user has been told why. */
function renderNest(name: string, { inside, start }: Nest): Promise<MediaRecord | null> {
  return withProgress(`Making ${name}`, async (ui, signal) => {
    // What the mixer and the levels for broadcast do comes later, to the finished clip.
    const part = { ...VX, ...inside, markers: [], tracks: {}, inPt: null, outPt: null, legal: false };
    const file = await vExportRun(
      {
        ...{ name, res: '1080', fps: frameRate(), q: 'max', codec: 'avc', returnBlob: true },
        ...{ ui, label: 'Rendering', isCancelled: () => signal.aborted },
      },
      mixedLater(part, start),
    );
    if (!(file instanceof Blob)) return null;
    return importMade(new File([file], `${name}.mp4`, { type: 'video/mp4' }), signal);
  });
}

export async function makeCompoundClip(): Promise<void> {
  const chosen = selAll();
  const nest = gather(chosen);
  if (!nest) return;
  const name = freeName();
  let media: MediaRecord | null;
  try {
    media = await renderNest(name, nest);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't make the compound clip.", 'warn');
    return;
  }
  if (!media) return;
  const made = media;
  const { aspect, bg } = VX;
  made.nest = JSON.stringify({ ...nest.inside, markers: [], aspect, bg, tracks: {}, inPt: null, outPt: null });
  edit(() => {
    VX.media.set(made.id, made);
    const ids = new Set(chosen.map(({ id }) => id));
    const clip = newClip(made, 'v1');
    clip.tr = structuredClone(nest.last.tr);
    VX.v1 = [...VX.v1.slice(0, nest.first), clip, ...VX.v1.slice(nest.first).filter(({ id }) => !ids.has(id))];
    for (const lane of ['ovl', 'texts', 'audio'] as const) {
      Object.assign(VX, { [lane]: VX[lane].filter(({ id }) => !ids.has(id)) });
    }
    vSelect({ kind: 'v1', id: clip.id });
  });
  showToast(
    hintText(`${name} made. Right-click it and pick Open compound clip to change what is inside.`),
    '',
    UNDO_ACTION,
  );
}

/** Puts what is inside back in its place. */
export function openCompoundClip(clip: MainClip): void {
  const nest = nestOf(clip);
  if (!nest) return;
  edit(() => {
    const { v1 = [], ovl = [], texts = [], audio = [] } = readState(nest).fields;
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
    VX.v1 = [...VX.v1.slice(0, at), ...clips, ...VX.v1.slice(at + 1)];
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
