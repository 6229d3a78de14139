/** What an export is going to be: its size, length and codecs. */
import { showToast } from '../../../shell';
import { vOutSize } from '../frame-size';
import { mediaOf } from '../items';
import { audioPlan, clipAudioPlan } from '../sound/plans';
import { vDuration } from '../time';
import type { ExportOptions, VideoDocument } from '../types';
import { VX } from '../vx';
import {
  type AudioChoice,
  pickVideoAudioCodec,
  pickVideoCodec,
  pickWebmCodec,
  type VideoChoice,
} from './codecs';

/** Bits for each pixel of each frame. */
export const QUALITY = { std: 0.07, high: 0.11, max: 0.18 } as const;

export interface Plan {
  width: number;
  height: number;
  fps: number;
  /** Seconds of the project. */
  from: number;
  to: number;
  frames: number;
  /** Bits in a second. */
  bitrate: number;
  video: VideoChoice;
  audio: AudioChoice | null;
}

/** What is exported, in seconds. The points may stand where nothing is left after a cut: they don't count then. */
export function exportedPart(
  range: boolean | undefined,
  project: VideoDocument = VX,
): [from: number, to: number] {
  const end = vDuration(project);
  const from = (range && project.inPt) || 0;
  const to = Math.min(end, (range && project.outPt) || end);
  return from < to ? [from, to] : [0, end];
}

const soundsOf = (project: VideoDocument) => [
  ...clipAudioPlan(project),
  ...audioPlan(vDuration(project), project),
];

/** Browsers without an encoder for AAC put Opus into MP4 files, as far as anything is heard. */
export const OPUS_IN_MP4 =
  "Many phones and televisions can't play the sound of MP4 files made in this browser.";

export const isHeard = (project: VideoDocument = VX) =>
  soundsOf(project).some(({ it }) => mediaOf(it, project)?.hasAudio);

/** None when the browser can't do it; the user has been told. */
export async function planExport(options: ExportOptions, project: VideoDocument): Promise<Plan | null> {
  const [width, height] = vOutSize(options.res, project.aspect);
  const { fps, container = 'mp4' } = options;
  const [from, to] = exportedPart(options.range, project);
  const frames = Math.max(1, Math.round((to - from) * fps));
  const bitrate = options.mbps
    ? options.mbps * 1_000_000
    : Math.round(width * height * fps * QUALITY[options.q ?? 'high']);
  const video =
    container === 'webm'
      ? await pickWebmCodec(width, height, fps, bitrate)
      : await pickVideoCodec(options.codec, width, height, fps, bitrate);
  if (!video) {
    showToast('This browser cannot export video. Use Chrome, Edge or Safari.', 'warn');
    return null;
  }
  const sounds = soundsOf(project).length > 0;
  const audio = sounds ? await pickVideoAudioCodec(container) : null;
  if (sounds && !audio) {
    showToast(
      "This browser can't put sound into video files, so this video will be silent. Update the browser, or use Chrome or Edge, to keep the sound.",
      'warn',
    );
  }
  return { width, height, fps, from, to, frames, bitrate, video, audio };
}
