/** Files that come into the project: picked, dropped, handed over, downloaded. */
import { aboutCut, aboutUnread, type Unread, whyUnread } from '../../../../audio/dsp';
import {
  type Close,
  cleanMediaName,
  isCancel,
  isCovered,
  oneByOne,
  openProjectFile,
  showToast,
  waitMs,
  withBusy,
  yieldToEventLoop,
} from '../../../../shell';
import { aspectName } from '../../frame-size';
import { findItem, ITEM_KINDS, itemsOf, needsProxy } from '../../items';
import {
  applyBrandToNewProject,
  type ImportOptions,
  importMedia,
  vMakeProxy,
  vNewProject,
  vPause,
  vRefresh,
} from '../../operations';
import { edit, hintSoon } from '../../project';
import { vSaveSoon } from '../../project/autosave';
import { vLoad } from '../../project/open';
import { startTools } from '../../tables';
import { zoomToSeeAll } from '../../timeline/zoom';
import type { Aspect, MediaRecord, TimelineClip } from '../../types';
import { VX } from '../../vx';
import { giveBack } from './found-again';
import { releaseMedia } from './import-made';
import { vAddMedia } from './place-media';

/** What a tool does once its file is in waits until the editor shows it. */
const TOOL_MS = 250;
/** The hint about a large video comes after whatever the import itself has to say. */
const HINT_MS = 600;

/** Files dropped while others are still being read wait for them. */
const inTurn = oneByOne();

export async function importFiles(
  files: readonly File[],
  target?: 'ovl',
  { fresh = false, tool }: ImportOptions = {},
): Promise<void> {
  if (files.length === 0) return;
  const { added, begins, warning } = await inTurn(() => bringIn(files, target, fresh, tool));
  // It can be read before the hint takes its place.
  const hint = () => offerSmoothCopy(added);
  if (warning) showToast(warning, 'warn', undefined, hint);
  if (added.length === 0) return;
  if (begins && applyBrandToNewProject.provided) {
    // Without its logo the video is there, too.
    await applyBrandToNewProject().catch(() => {});
    vRefresh();
  }
  if (!warning) hint();
  if (tool) void startTool(tool);
}

interface BroughtIn {
  added: readonly MediaRecord[];
  /** They are the first pictures of the video. */
  begins: boolean;
  /** What became of files that can't be used, or not whole. */
  warning?: string;
}
const NOTHING: BroughtIn = { added: [], begins: false };

async function bringIn(
  files: readonly File[],
  target: 'ovl' | undefined,
  fresh: boolean,
  tool?: string,
): Promise<BroughtIn> {
  await vLoad();
  const [first] = files;
  if (files.length === 1 && /\.zip$/i.test(first.name) && (await openProjectFile(first))) return NOTHING;
  vPause();
  const { read, warning } = await readFiles(files);
  const { back, fresh: added } = fresh ? { back: [], fresh: read } : giveBack(read);
  if (back.length > 0) {
    vRefresh();
    vSaveSoon();
    showToast(`${back.length === 1 ? `“${back[0]}” is` : `${back.length} files are`} back in place`);
  }
  if (added.length === 0) return { ...NOTHING, warning };
  // Only now: a file that can't be read leaves what is open as it was.
  const hasContent = ITEM_KINDS.some((kind) => itemsOf(kind).length > 0);
  // What a tool saves is called as the file was, and has its shape.
  const name = tool && cleanMediaName(added[0]!.name);
  if (fresh && (hasContent || name) && !(await vNewProject(name))) {
    added.forEach(releaseMedia);
    return NOTHING;
  }

  const wasEmpty = VX.v1.length + VX.ovl.length === 0;
  edit(() => {
    for (const media of added) VX.media.set(media.id, media);
    if (VX.v1.length === 0) followShape(added, tool ? aspectName : aspectFor);
    const placed = added.map((media) => vAddMedia(media, target));
    VX.sel = placed.at(-1) ?? null;
    VX.msel = [];
  });
  if (wasEmpty) zoomToSeeAll();
  return { added, begins: wasEmpty && VX.v1.length > 0, warning };
}

/** Reads every file that can be read, not yet into the project; `warning` tells what is the matter with the others. */
export async function readFiles(files: readonly File[]): Promise<{ read: MediaRecord[]; warning: string }> {
  const read: MediaRecord[] = [];
  const unread: Unread[] = [];
  const title = files.length === 1 ? 'Adding file' : `Adding ${files.length} files`;
  await withBusy(title, async (busy) => {
    await yieldToEventLoop();
    for (const [i, file] of files.entries()) {
      try {
        read.push(await importMedia(file));
      } catch (error) {
        if (isCancel(error)) break;
        unread.push(await whyUnread(file, error));
      }
      busy.progress((i + 1) / files.length);
    }
  });
  const cut = read.filter(({ isCut }) => isCut);
  return { read, warning: [aboutUnread(unread), aboutUnheard(read), aboutCut(cut)].filter(Boolean).join(' ') };
}

function aboutUnheard(media: readonly MediaRecord[]): string {
  const unheard = media.filter((one) => one.unheard);
  if (unheard.length === 0) return '';
  const [whose, they] =
    unheard.length > 1 ? [`${unheard.length} videos`, 'they stay'] : [`“${unheard[0]?.name}”`, 'it stays'];
  return `This browser can't play the sound of ${whose}, so ${they} silent.`;
}

/** The first picture decides the shape of a video that has none yet. */
function followShape(added: readonly MediaRecord[], shapeOf: typeof aspectFor): void {
  const first = added.find(({ kind }) => kind !== 'audio');
  if (first) VX.aspect = shapeOf(first.width, first.height);
}

/** The usual shape that comes nearest to a picture's. */
export function aspectFor(width: number, height: number): Aspect {
  if (height > width * 1.1) return '9:16';
  return Math.abs(height - width) < width * 0.1 ? '1:1' : '16:9';
}

let endOffer: Close = () => {};

/** There is a copy now. */
export const endCopyOffer = () => endOffer();

function offerSmoothCopy(added: readonly MediaRecord[]): void {
  hintSoon(() => {
    // Somebody may be making one already, or have made it.
    const large = added.find((media) => needsProxy(media) && !media.proxyFile);
    if (!large || isCovered() || !vMakeProxy.provided) return;
    endOffer = showToast(
      `${large.name} is a large video. A smooth copy makes editing lighter; the export keeps full quality.`,
      'tip',
      { label: 'Make smooth copy', fn: () => void vMakeProxy(large) },
    );
  }, HINT_MS);
}

async function startTool(id: string): Promise<void> {
  await waitMs(TOOL_MS);
  const selected = VX.sel?.kind === 'v1' ? findItem('v1', VX.sel.id) : null;
  const clip: TimelineClip | undefined = selected ?? VX.v1.at(-1) ?? VX.ovl.at(-1);
  await startTools.find(id)?.run(clip ?? null);
}
