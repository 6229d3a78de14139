/** Finished clips: as files, or as a project to go on with. */
import {
  arrive,
  counted,
  Failure,
  isCancel,
  saveBlob,
  showToast,
  withBusy,
  withProgress,
  type ZipEntry,
  zipMany,
} from '../../shell';
import { importMedia, openDocument, releaseMedia, vExportRun } from '../../video/core';
import { brandMade } from '../brand-made';
import { fitTexts } from '../fit-texts';
import { ckStopPreview } from './preview';
import { ckProject } from './project';
import { CK, selectedClip } from './state';
import type { ClipRecord } from './types';

const LONGEST_NAME = 60;
const UNNAMED = 'Clip';

/** A title as the name of a file that every system takes. */
export function clipFileName(title: string): string {
  const name = (title || UNNAMED)
    .replaceAll(':', '.')
    .replace(/[\\/*?"<>|…]/g, '')
    .replace(/[.\s]+$/, '')
    .trim();
  return name.slice(0, LONGEST_NAME).trim() || UNNAMED;
}

/** One file, or all of them in an archive. */
async function saveClips(files: readonly ZipEntry[], source: string): Promise<void> {
  const [first] = files;
  if (!first) return;
  if (files.length === 1) await saveBlob(first.name, first.data as Blob);
  else await saveBlob(`${source} clips.zip`, await zipMany(files));
}

async function render(
  clip: ClipRecord,
  name: string,
  [i, count]: readonly [number, number],
  ui: Ui,
  signal: AbortSignal,
) {
  const document = ckProject(clip);
  await fitTexts(document);
  const options = {
    name,
    res: '1080',
    fps: 30,
    q: 'high',
    codec: 'avc',
    returnBlob: true,
    ui,
    isCancelled: () => signal.aborted,
    pre: (fraction: number) => (i + fraction) / count,
    ...(count > 1 && { label: `Clip ${i + 1} of ${count}` }),
  } as const;
  return vExportRun(options, document);
}

type Ui = { set(fraction: number, status?: string): void };

/** Exports clips in the order of the video. What is finished is saved, whatever happens to the others. */
export async function ckExport(clips: readonly ClipRecord[]): Promise<void> {
  const { media } = CK;
  const sorted = clips.toSorted((a, b) => a.s - b.s);
  const count = sorted.length;
  if (!media || count === 0) return;
  ckStopPreview();
  const files: ZipEntry[] = [];
  const failed: string[] = [];
  const save = () => saveClips(files, media.name);
  try {
    await withProgress(count > 1 ? `Exporting ${count} clips` : 'Exporting clip', async (dialog, signal) => {
      for (const [i, clip] of sorted.entries()) {
        const base = clipFileName(clip.title);
        const name = count > 1 ? `${String(i + 1).padStart(2, '0')} ${base}` : base;
        const made = await render(clip, name, [i, count], dialog, signal);
        signal.throwIfAborted();
        if (made instanceof Blob) files.push({ name: `${name}.mp4`, data: made });
        else failed.push(clip.title);
      }
    });
  } catch (error) {
    if (isCancel(error)) {
      const kept = { label: `Save ${counted(files.length, 'finished clip')}`, fn: () => void save() };
      showToast('Export cancelled.', '', files.length > 0 ? kept : undefined);
      return;
    }
    console.error('[clips]', error);
    await save();
    showToast('Export failed.', 'warn');
    return;
  }
  await save();
  // A single one was reported by the exporter.
  if (failed.length === 0 || count === 1) return;
  const told = failed.length === 1 ? `“${failed[0]}”` : `${failed.length} clips`;
  showToast(`${told} couldn't be exported.${files.length > 0 ? ' The others are saved.' : ''}`, 'warn');
}

/** Opens the selected clip as a project of its own, with its own record of the file. */
export async function editInTimeline(): Promise<void> {
  const clip = selectedClip();
  const { media: source, an } = CK;
  if (!clip || !source) return;
  ckStopPreview();
  try {
    const media = await withBusy('Opening the clip', () => importMedia(source.file));
    if (media.kind !== 'video') throw new Failure('unsupported');
    media.name = source.name;
    const document = ckProject(clip, true, media);
    await fitTexts(document);
    // What was heard needn't be heard again there.
    if (an?.words) document.trans[String(media.id)] = an.words.map((word) => ({ ...word }));
    if (!(await openDocument(clip.title.slice(0, LONGEST_NAME).trim() || UNNAMED, document))) {
      releaseMedia(media);
      return;
    }
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't open this clip in the video editor.", 'warn');
    return;
  }
  await arrive('video');
  await brandMade();
  showToast('Clip opened as a new project');
}
