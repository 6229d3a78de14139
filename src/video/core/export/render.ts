/** Makes the pictures and the sound of a video, beside each other, and gives them to the writer. */
import { yieldToEventLoop } from '../../../shell';
import { compose } from '../operations';
import type { ExportOptions, VideoDocument } from '../types';
import type { AudioChoice } from './codecs';
import type { Destination } from './destination';
import { Pace } from './pace';
import { drawSurely, Pictures } from './pictures';
import type { Plan } from './plan';
import { progressText } from './progress-text';
import { Soundtrack } from './soundtrack';
import { fits, isUntouched } from './untouched';
import { SOUND_RATE, VideoWriter } from './writer';

/** The sound's share of the progress. */
const SOUND_SHARE = 0.1;
/** With so many of the pictures drawn, the time that is left is known. */
const FORESEEABLE = 0.03;
/** Seconds of sound that may wait for their pictures. */
const SOUND_AHEAD = 10;
/** Bytes of encoded pictures that may wait for their sound. */
const PICTURES_AHEAD = 64 * 1024 * 1024;

export interface Rendering {
  plan: Plan;
  options: ExportOptions;
  project: VideoDocument;
  destination: Destination;
  /** Gets a fraction of the whole. */
  tell(fraction: number, status?: string): void;
  /** Throws once the user has cancelled. */
  check(): void;
}

/** The finished file; `null` when it lies where the user wanted it. */
export async function renderVideo(rendering: Rendering): Promise<Blob | null> {
  const { plan, options, destination } = rendering;
  const { width, height, fps, frames, bitrate, video, audio } = plan;
  const canvas = new OffscreenCanvas(width, height);
  const surface = canvas.getContext('2d', { alpha: false });
  if (!surface) throw new Error('The picture is too large for this browser.');
  const { container = 'mp4', abr = container === 'webm' ? 160_000 : 192_000 } = options;
  const writer = await VideoWriter.open({
    container,
    canvas,
    video: { ...video, fps, bitrate, frames },
    audio: audio && { ...audio, bitrate: abr, seconds: plan.to - plan.from },
    destination,
  });
  const pace = new Pace({ pictures: (8 * PICTURES_AHEAD) / bitrate, sound: SOUND_AHEAD });
  const progress = new Progress(rendering, audio !== null);
  // The first pictures are encoded while the sound is still being mixed; the writer lays both side by side.
  const drawing = drawPictures(rendering, surface, writer, pace, progress);
  const mixing = audio ? mixSound(rendering, audio, writer, pace, progress) : pace.end('sound');
  try {
    await Promise.all([drawing, mixing]);
    await writer.finish();
    return await destination.finish();
  } catch (error) {
    pace.stop();
    await drawing.catch(() => {});
    await writer.abandon();
    throw error;
  }
}

/** Both sides' progress as one. */
class Progress {
  private readonly share: number;
  private readonly began = performance.now();
  private sound = 0;
  private pictures = 0;

  constructor(
    private readonly rendering: Rendering,
    hasSound: boolean,
  ) {
    this.share = hasSound ? SOUND_SHARE : 0;
    if (!hasSound) this.sound = 1;
  }

  /** The time that is left is that of the slower side; until it is known, it is said what is done about the sound. */
  private show(soundStatus?: string): void {
    const done = Math.min(this.pictures, this.sound);
    const isSoundAwaited = this.sound < 1 && done < FORESEEABLE;
    const seconds = (performance.now() - this.began) / 1000;
    const status = isSoundAwaited ? soundStatus : progressText(done, seconds, this.rendering.options.label);
    this.rendering.tell(this.share * this.sound + (1 - this.share) * this.pictures, status);
  }

  mixed(fraction: number, status?: string): void {
    this.sound = fraction;
    this.show(status);
  }

  drawn(fraction: number): void {
    this.pictures = fraction;
    this.show();
  }
}

async function drawPictures(
  { plan, project, check }: Rendering,
  surface: OffscreenCanvasRenderingContext2D,
  writer: VideoWriter,
  pace: Pace,
  progress: Progress,
): Promise<void> {
  const { width, height, fps, from, frames } = plan;
  const pictures = new Pictures(project);
  let untouched = isUntouched(project, width, height);
  try {
    for (let k = 0; k < frames; k++) {
      check();
      await pace.reach('pictures', k / fps);
      const t = from + k / fps;
      const frame = untouched ? await pictures.frameAt(t) : null;
      if (frame && fits(frame, width, height)) {
        await writer.frame(frame, k / fps, 1 / fps);
      } else {
        untouched = false;
        const shown = await pictures.at(t);
        await drawSurely(() => compose(surface, width, height, t, shown, project));
        await writer.picture(k / fps, 1 / fps);
      }
      if (k % 5 === 0) {
        progress.drawn((k + 1) / frames);
        await yieldToEventLoop();
      }
    }
    pace.end('pictures');
  } finally {
    pictures.close();
  }
}

async function mixSound(
  { plan, project, options, check }: Rendering,
  choice: AudioChoice,
  writer: VideoWriter,
  pace: Pace,
  progress: Progress,
): Promise<void> {
  const track = new Soundtrack(project, plan.from, plan.to, options.lufs ?? null);
  await track.prepare(choice, (fraction, levelling) => {
    check();
    progress.mixed(fraction, levelling ? 'Setting loudness…' : 'Mixing audio…');
  });
  progress.mixed(1);
  let seconds = 0;
  for await (const [left, right] of track.stretches()) {
    await pace.reach('sound', seconds);
    await writer.sound(left, right);
    seconds += left.length / SOUND_RATE;
  }
  pace.end('sound');
}
