/** Renders a project to a video file: exact frames and the mixed sound, beside each other into the container. */
import {
  cancelled,
  countSaveAndNudge,
  embeddedHost,
  isCancel,
  saveBlob,
  showProgressModal,
  showToast,
  yieldToEventLoop,
} from '../../../shell';
import { vOutSize } from '../frame-size';
import { audioPlan, clipAudioPlan, compose, openFrameSource, prepareRender } from '../operations';
import { srcTime, vDuration, visibleAt } from '../time';
import type { ExportOptions, FrameImage, FrameSource, ItemId, TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';
import {
  type AudioChoice,
  pickVideoAudioCodec,
  pickVideoCodec,
  pickWebmCodec,
  type VideoChoice,
} from './codecs';
import { chooseFile, type Destination, growFile } from './destination';
import { Soundtrack } from './soundtrack';
import { fits, isUntouched } from './untouched';
import { VideoWriter } from './writer';

/** Bits for each pixel of each frame. */
export const QUALITY = { std: 0.07, high: 0.11, max: 0.18 } as const;
/** The sound's share of the progress, before the first picture. */
const SOUND_SHARE = 0.1;
/** Sound is written this far ahead of the pictures, so that both lie close together in the file. */
const SOUND_AHEAD = 2;

interface Plan {
  width: number;
  height: number;
  fps: number;
  from: number;
  to: number;
  frames: number;
  bitrate: number;
  video: VideoChoice;
  audio: AudioChoice | null;
}

async function planExport(options: ExportOptions, project: VideoDocument): Promise<Plan | null> {
  const [width, height] = vOutSize(options.res, project.aspect);
  const { fps, container = 'mp4' } = options;
  const from = (options.range && project.inPt) || 0;
  const to = (options.range && project.outPt) || vDuration(project);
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
  const sounds = clipAudioPlan(project).length + audioPlan(vDuration(project), project).length > 0;
  const audio = sounds ? await pickVideoAudioCodec(container) : null;
  if (sounds && !audio) {
    showToast(
      "This browser can't put sound into video files, so this video will be silent. Update the browser, or use Chrome or Edge, to keep the sound.",
      'warn',
    );
  }
  return { width, height, fps, from, to, frames, bitrate, video, audio };
}

/** "12% · about 40 s left" */
export function progressText(done: number, seconds: number, label = ''): string {
  const left = done > 0.03 ? (seconds / done) * (1 - done) : 0;
  const time = left > 90 ? `${Math.round(left / 60)} min` : `${Math.round(left)} s`;
  return `${label ? `${label} · ` : ''}${Math.round(done * 100)}%${left > 1 ? ` · about ${time} left` : ''}`;
}

export async function runExport(
  options: ExportOptions,
  project: VideoDocument = VX,
): Promise<true | Blob | 'cancel' | null> {
  const { name, container = 'mp4' } = options;
  const file = `${name}.${container}`;
  let stopped = false;
  let chosen: Destination | null = null;
  try {
    // The picker needs the press that led here, so nothing is awaited before it.
    const toDisk = container === 'mp4' && options.stream && !options.returnBlob && !embeddedHost;
    if (toDisk) chosen = await chooseFile(name);
  } catch {
    return null;
  }
  const own = options.ui
    ? null
    : showProgressModal(`Exporting ${file}`, () => {
        stopped = true;
      });
  const ui = options.ui ?? own;
  const tell = (fraction: number, status?: string) => ui?.set(options.pre?.(fraction) ?? fraction, status);
  const check = () => {
    if (stopped || options.isCancelled?.()) throw cancelled();
  };
  try {
    await prepareRender(project);
    const plan = await planExport(options, project);
    if (!plan) {
      await chosen?.abandon();
      return null;
    }
    const bytes = ((plan.bitrate + 192_000) * (plan.to - plan.from)) / 8;
    const destination = chosen ?? (await growFile(`video/${container}`, bytes));
    const finished = await render(plan, options, project, destination, tell, check);
    own?.close();
    if (!finished) {
      showToast(`Saved ${file}`);
      countSaveAndNudge();
      return true;
    }
    if (options.returnBlob) return finished;
    return (await saveBlob(file, finished)) ? true : null;
  } catch (error) {
    own?.close();
    await chosen?.abandon();
    if (isCancel(error)) {
      if (!options.ui) showToast('Export cancelled.');
      return 'cancel';
    }
    showToast(`Export failed: ${error instanceof Error ? error.message : String(error)}`, 'warn');
    return null;
  }
}

async function render(
  plan: Plan,
  options: ExportOptions,
  project: VideoDocument,
  destination: Destination,
  tell: (fraction: number, status?: string) => void,
  check: () => void,
): Promise<Blob | null> {
  const { width, height, fps, from, to, frames, bitrate, video, audio } = plan;
  const canvas = new OffscreenCanvas(width, height);
  const surface = canvas.getContext('2d', { alpha: false });
  if (!surface) throw new Error('The picture is too large for this browser.');
  const container = options.container ?? 'mp4';
  const soundBitrate = options.abr ?? (container === 'webm' ? 160_000 : 192_000);
  const writer = await VideoWriter.open({
    container,
    canvas,
    video: { ...video, fps, bitrate, frames },
    audio: audio && { ...audio, bitrate: soundBitrate, seconds: to - from },
    destination,
  });
  const pictures = new Pictures(project);
  try {
    let sound: SoundFeed | null = null;
    if (audio) {
      const track = new Soundtrack(project, from, to, options.lufs ?? null);
      await track.prepare(audio, (fraction, levelling) => {
        check();
        tell(fraction * SOUND_SHARE, levelling ? 'Setting loudness…' : 'Mixing audio…');
      });
      sound = new SoundFeed(track, writer);
    }
    let untouched = isUntouched(project, width, height);
    const began = performance.now();
    const before = audio ? SOUND_SHARE : 0;
    for (let k = 0; k < frames; k++) {
      check();
      const t = from + k / fps;
      await sound?.until(k / fps + SOUND_AHEAD);
      const frame = untouched ? await pictures.frameAt(t) : null;
      if (frame && fits(frame, width, height)) {
        await writer.frame(frame, k / fps, 1 / fps);
      } else {
        untouched = false;
        compose(surface, width, height, t, await pictures.at(t), project);
        await writer.picture(k / fps, 1 / fps);
      }
      if (k % 5 === 0) {
        const done = (k + 1) / frames;
        tell(
          before + (1 - before) * done,
          progressText(done, (performance.now() - began) / 1000, options.label),
        );
        await yieldToEventLoop();
      }
    }
    await sound?.until(Number.POSITIVE_INFINITY);
    return await writer.finish();
  } catch (error) {
    await writer.abandon();
    throw error;
  } finally {
    pictures.close();
  }
}

/** Gives the sound to the writer as the pictures get there. */
class SoundFeed {
  private readonly stretches: ReturnType<Soundtrack['stretches']>;
  private seconds = 0;
  private ended = false;

  constructor(
    track: Soundtrack,
    private readonly writer: VideoWriter,
  ) {
    this.stretches = track.stretches();
  }

  async until(t: number): Promise<void> {
    while (!this.ended && this.seconds < t) {
      const { value, done } = await this.stretches.next();
      if (done) {
        this.ended = true;
        return;
      }
      await this.writer.sound(value[0], value[1]);
      this.seconds += value[0].length / 48_000;
    }
  }
}

/** Exact pictures of the visible clips; only those hold decoders. */
class Pictures {
  private readonly sources = new Map<ItemId, FrameSource | null>();

  constructor(private readonly project: VideoDocument) {}

  async at(t: number): Promise<Record<ItemId, FrameImage | null>> {
    const frames: Record<ItemId, FrameImage | null> = {};
    for (const [clip, local, source] of await this.visible(t)) {
      frames[clip.id] = (await source?.at(srcTime(clip, local))) ?? null;
    }
    return frames;
  }

  /** The only clip's frame, as it was filmed. */
  async frameAt(t: number): Promise<VideoFrame | null> {
    const [[clip, local, source] = []] = await this.visible(t);
    return (clip && local !== undefined && (await source?.frameAt?.(srcTime(clip, local)))) || null;
  }

  private async visible(t: number) {
    const visible = visibleAt(t, this.project);
    for (const [id, source] of this.sources) {
      if (visible.some(([clip]) => clip.id === id)) continue;
      source?.close();
      this.sources.delete(id);
    }
    const open: [TimelineClip, number, FrameSource | null][] = [];
    for (const [clip, local] of visible) {
      let source = this.sources.get(clip.id);
      if (source === undefined) {
        source = await openFrameSource(clip, this.project);
        this.sources.set(clip.id, source);
      }
      open.push([clip, local, source]);
    }
    return open;
  }

  close(): void {
    for (const source of this.sources.values()) source?.close();
    this.sources.clear();
  }
}
