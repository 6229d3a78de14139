/** Films whose pictures are drawn one by one: designs that move, songs that are seen. */
import { Failure } from '../../../shell';
import { pickVideoAudioCodec, pickVideoCodec } from './codecs';
import { growFile } from './destination';
import { primingOf, type Stereo, withoutPriming } from './priming';
import { SOUND_RATE, VideoWriter } from './writer';

export interface DrawnFilm {
  canvas: OffscreenCanvas;
  /** Pictures in a second. */
  fps: number;
  /** Bits a second, for the pictures and for the sound. */
  bitrate: number;
  soundBitrate: number;
  seconds: number;
  /** The sound at 48,000 Hz, in stretches that follow each other; none for a silent film. */
  openSound(): Promise<AsyncIterable<Stereo> | null>;
  /** Called when this browser can't write the sound. */
  soundLost(): void;
}

export interface DrawnPicture {
  /** Its place in the film. */
  readonly n: number;
  /** Where it differs from the one before: anywhere, unless it is given, and nowhere for `null`. */
  readonly changed?: Required<DOMRectInit> | null;
  /** What was drawn in a thread, in place of what the canvas shows. It is closed. */
  readonly drawn?: VideoFrame;
}

/** Seconds by which the sound is written ahead of its pictures. */
const SOUND_AHEAD = 1;

/**
 * Writes what the canvas shows each time that `pictures` gives one, or what was drawn elsewhere. `copies` tells whether that
 * has to be a copy in the usual colours: some encoders would keep the range of a canvas.
 */
export async function writeFilm(
  film: DrawnFilm,
  pictures: (copies: boolean) => AsyncIterable<DrawnPicture>,
): Promise<Blob> {
  const { bitrate, canvas, fps, seconds, soundBitrate } = film;
  if (typeof VideoEncoder === 'undefined') throw new Failure('unsupported');
  const video = await pickVideoCodec('avc', canvas.width, canvas.height, fps, bitrate);
  if (!video) throw new Failure('encode');
  const sound = await film.openSound();
  const audio = sound && (await pickVideoAudioCodec());
  if (sound && !audio) film.soundLost();
  const destination = await growFile('video/mp4', ((bitrate + soundBitrate) * seconds) / 8);
  const writer = await VideoWriter.open({
    container: 'mp4',
    canvas,
    video: { ...video, fps, bitrate, frames: Math.ceil(seconds * fps) },
    audio: audio && { ...audio, bitrate: soundBitrate, seconds },
    destination,
  });
  const stretches =
    sound && audio && withoutPriming(sound, await primingOf(audio, seconds))[Symbol.asyncIterator]();
  let heard = 0;
  const soundUntil = async (time: number) => {
    while (stretches && heard < time) {
      const { done, value } = await stretches.next();
      if (done) {
        heard = Infinity;
        return;
      }
      await writer.sound(...value);
      heard += value[0].length / SOUND_RATE;
    }
  };
  try {
    for await (const { n, changed, drawn } of pictures(writer.copies)) {
      await soundUntil(n / fps + SOUND_AHEAD);
      if (drawn) await writer.frame(drawn, n / fps, 1 / fps).finally(() => drawn.close());
      else await writer.picture(n / fps, 1 / fps, changed);
    }
    await soundUntil(Infinity);
    await writer.finish();
    return (await destination.finish())!;
  } catch (error) {
    await writer.abandon();
    await destination.abandon();
    throw error;
  } finally {
    await stretches?.return?.(undefined);
  }
}
