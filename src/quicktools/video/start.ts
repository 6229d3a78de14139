/** From the choice of a file to the tool's own dialog. The file becomes a video project by itself. */
import { html } from 'lit-html';
import { arrive, cleanMediaName, currentView, openDialog } from '../../shell';
import {
  aspectName,
  emptyDocument,
  fitPreview,
  type MediaRecord,
  newClip,
  nextItemId,
  normItem,
  openDocument,
  pictureRate,
  releaseMedia,
  type VideoDocument,
} from '../../video/core';
import { fileBaseName, qtDropZone } from '../frame';
import { compressDialog } from './compress-dialog';
import { type ConvertTarget, convertDialog } from './convert-dialog';
import { cropDialog } from './crop-dialog';
import { qtFrameRate, type Source } from './measures';
import { mergeDialog } from './merge-dialog';
import { readFilms } from './read-films';
import { rotateDialog } from './rotate-dialog';
import { muteDialog, reverseDialog, speedDialog } from './simple-dialogs';
import { entryOf, QT_VIDEO_ACCEPT, QT_VIDEO_TOOLS, type VideoTool } from './tools';

/** What a link says in place of the tool's own words, and the kind of file that it is about. */
export interface StartOptions {
  title?: string;
  sub?: string;
  to?: ConvertTarget;
}

const QT_VIDEO_DIALOGS: Record<VideoTool, (source: Source, options: StartOptions) => void> = {
  vreverse: reverseDialog,
  vcrop: cropDialog,
  vrotate: rotateDialog,
  vmerge: mergeDialog,
  vspeed: speedDialog,
  vmute: muteDialog,
  vcompress: (source) => compressDialog(source, () => void qtVideoStart('vcompress')),
  vconvert: (source, { to }) => convertDialog(source, to),
};

function documentOf(media: readonly MediaRecord[]): VideoDocument {
  const films = media.filter(({ kind }) => kind !== 'audio');
  const sounds = media.filter(({ kind }) => kind === 'audio');
  const { width, height } = films[0]!;
  return {
    ...emptyDocument(),
    media: new Map(media.map((one) => [one.id, one])),
    v1: films.map((one) => newClip(one, 'v1')),
    audio: sounds.map(({ id, duration }, lane) =>
      normItem({ id: nextItemId(), mediaId: id, start: 0, in: 0, out: duration, lane }, 'audio'),
    ),
    aspect: aspectName(width, height),
  };
}

/** Large files take a while to be read. Whoever has gone elsewhere meanwhile doesn't want the tool any more. */
const isLeft = () => currentView() !== 'video';

async function load(tool: VideoTool, files: readonly File[], options: StartOptions): Promise<void> {
  const { multi, suffix } = entryOf(tool);
  const films = await readFilms(files, multi ?? false);
  if (!films) return;
  const { read, tellOthers } = films;
  const name = fileBaseName(files[0]!) + (suffix ? ` (${suffix})` : '');
  if (isLeft() || !(await openDocument(cleanMediaName(name), documentOf(read)))) {
    read.forEach(releaseMedia);
    return;
  }
  fitPreview();
  const media = read.find(({ kind }) => kind !== 'audio')!;
  const fps = qtFrameRate(await pictureRate(media));
  if (isLeft()) return;
  QT_VIDEO_DIALOGS[tool]({ media, fps, bytes: files[0]!.size }, options);
  tellOthers();
}

/** Asks for a file. The dialog stays until one is there that the tool can work on. */
export async function qtVideoStart(tool: VideoTool, options: StartOptions = {}): Promise<void> {
  if (!Object.hasOwn(QT_VIDEO_TOOLS, tool)) return;
  await arrive('video');
  const { title, sub, multi = false } = entryOf(tool);
  const take = (files: readonly File[]) => void load(tool, multi ? files : files.slice(0, 1), options);
  openDialog({
    title: options.title ?? title,
    sub: options.sub ?? sub,
    width: 480,
    takeFiles: take,
    body: html`<div class="qt">${qtDropZone({
      label: multi ? 'Choose your videos' : 'Choose a video',
      ...(multi ? { sub: 'Pick two or more, or drop them here. They stay on your device.' } : {}),
      accept: QT_VIDEO_ACCEPT,
      multiple: multi,
      take,
    })}</div>`,
    buttons: [{ label: 'Cancel', onClick: (close) => close() }],
  });
}
