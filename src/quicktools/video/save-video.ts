/** Changing the open video, rendering it, and the word on the finished file. */
import { html } from 'lit-html';
import { cleanFileName, saveBlob } from '../../shell';
import {
  type Aspect,
  type ExportOptions,
  edit,
  exportedDocument,
  fitPreview,
  isHeard,
  type MainClip,
  OPUS_IN_MP4,
  pickVideoAudioCodec,
  type VideoDocument,
  VX,
  vExportRun,
} from '../../video/core';
import { qtDone, sizeText } from '../frame';
import type { Size } from './measures';

export interface RenderSpec {
  name: string;
  size: Size;
  fps: number;
  /** Mbit/s of the picture. */
  mbps: number;
  container?: 'mp4' | 'webm';
  /** Bits a second of the sound; the exporter has its own. */
  abr?: number;
}

/** Films without sound get none: unless its clips are muted, a video has a sound track, be it silent. */
function withItsSound(project: VideoDocument): VideoDocument {
  return isHeard(project) ? project : { ...project, v1: project.v1.map((clip) => ({ ...clip, mute: true })) };
}

/** The open video as a file; none when it was cancelled or failed, which the exporter has told. */
export async function qtRenderVideo({ size: [width, height], ...given }: RenderSpec): Promise<Blob | null> {
  const options: ExportOptions = {
    codec: 'avc',
    container: 'mp4',
    ...given,
    res: `=${width}x${height}`,
    lufs: null,
    returnBlob: true,
  };
  const made = await vExportRun(options, withItsSound(exportedDocument()));
  return made instanceof Blob ? made : null;
}

/** As the system will write it: it is shown, too. */
export const fileNameOf = (name: string, file: Blob) =>
  `${cleanFileName(name)}.${file.type.includes('webm') ? 'webm' : 'mp4'}`;

/** What is to be said of the finished file's sound. */
export async function soundNote(file: Blob, hasSound = isHeard()): Promise<string[]> {
  const isOpus = !file.type.includes('webm') && hasSound && (await pickVideoAudioCodec())?.mux === 'opus';
  return isOpus ? [OPUS_IN_MP4] : [];
}

export async function qtVideoDone(file: Blob, name: string, lines: readonly string[] = []): Promise<void> {
  const saved = fileNameOf(name, file);
  await saveBlob(saved, file);
  qtDone({
    title: 'Your video is ready',
    big: sizeText(file.size),
    lines: [html`<b>${saved}</b>`, ...lines, ...(await soundNote(file))],
    blob: file,
    name: saved,
    more: { label: 'Keep editing', fn() {} },
  });
}

export interface Change {
  clips(clip: MainClip, index: number): void;
  /** The shape of the video from now on; it stays as it is by default. */
  aspect?: Aspect;
  /** What else is changed in the same step. */
  also?(): void;
}

/** One step to undo, which stays in the editor. */
export function changeVideo({ clips, aspect, also }: Change): void {
  edit(() => {
    VX.v1.forEach(clips);
    if (aspect) VX.aspect = aspect;
    also?.();
  });
  fitPreview();
}

export async function saveVideo(spec: RenderSpec, lines?: readonly string[]): Promise<void> {
  const file = await qtRenderVideo(spec);
  if (file) await qtVideoDone(file, spec.name, lines);
}
