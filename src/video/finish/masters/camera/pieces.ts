/** Several engines convert a film's pictures side by side; another puts their pieces together, and the sound to them. */
import { clamp, Failure, threadCount } from '../../../../shell';
import { lastWords, type Ran, runFfmpeg } from '../ffmpeg/engine';
import { cameraFrom, exactRate, rateText } from '../master/codecs';
import { editPicture } from './picture';
import type { ProbeInfo } from './probe';

/** Each takes a processor, and memory for some pictures. */
const MOST_ENGINES = { usual: 6, wide: 3 } as const;
/** Shorter ones aren't worth an engine. */
const SHORTEST = 5;
const LONGEST = 60;
/** Decoding begins so much earlier: what streams of cameras are sent to may need pictures before it. */
const LEAD = 3;

export interface PictureRange {
  /** Numbers of the first frame, and of the one after the last. */
  from: number;
  to: number;
}

export function enginesFor(wide: boolean): number {
  return threadCount(wide ? MOST_ENGINES.wide : MOST_ENGINES.usual);
}

/** One piece means that there is nothing to share out. */
export function planPieces({ vcodec, fps, seconds }: ProbeInfo, engines: number): PictureRange[] {
  const whole = [{ from: 0, to: Number.POSITIVE_INFINITY }];
  if (!vcodec || fps === 0 || seconds < 2 * SHORTEST || engines < 2) return whole;
  const count = Math.ceil(seconds / clamp(seconds / engines, SHORTEST, LONGEST));
  const at = (i: number) => Math.round((i / count) * seconds * fps);
  // The length that a file tells may be a little short.
  return Array.from({ length: count }, (_, i) => ({
    from: at(i),
    to: i === count - 1 ? Number.POSITIVE_INFINITY : at(i + 1),
  }));
}

const decimal = (value: number) => value.toFixed(6);

export interface PieceWork {
  camera: File;
  found: ProbeInfo;
  pieces: readonly PictureRange[];
  engines: number;
  /** How pictures and sound are coded. */
  pictures: readonly string[];
  sound: readonly string[];
  signal: AbortSignal;
  tell(fraction: number): void;
}

/**
 * Ticks in a second. Pieces that count their times differently would be joined with the wrong ones, and the files of some
 * old cameras lead to that. Every usual rate has frames of whole ticks.
 */
const TICKS = '120000';

/** What joining takes of the time. */
const JOIN = 0.05;

export async function convertInPieces(name: string, work: PieceWork): Promise<Ran> {
  const { camera, found, pieces, engines, pictures, sound, signal, tell } = work;
  const rate = exactRate(found.fps);
  const lengthOf = ({ from, to }: PictureRange) => Math.min(to / rate, found.seconds) - from / rate;
  const picture = editPicture(found);
  const made: Ran[] = [];
  const done = pieces.map(() => 0);
  const failed = new AbortController();

  const convert = async (i: number) => {
    const piece = pieces[i]!;
    // Between two frames, where rounding can't take one for the other.
    const start = Math.max(0, (piece.from - 0.25) / rate);
    const before = Math.max(0, start - LEAD);
    const length = Number.isFinite(piece.to) ? ['-t', decimal((piece.to - piece.from) / rate)] : [];
    const ran = await runFfmpeg(
      [
        ...[...cameraFrom(before), '-map', '0:v:0', '-ss', decimal(start - before), ...length],
        // Pictures that begin after the sound must not move towards it.
        ...['-vf', i === 0 ? `${picture},fps=${rateText(found.fps)}:start_time=0` : picture],
        ...[...pictures, '-an', '-video_track_timescale', TICKS, '-y', 'piece.mp4'],
      ],
      {
        inputs: { camera },
        output: { name: 'piece.mp4', type: 'video/mp4', use: 'media' },
        seconds: lengthOf(piece),
        signal: AbortSignal.any([signal, failed.signal]),
        onProgress(fraction) {
          done[i] = fraction * lengthOf(piece);
          tell(((1 - JOIN) * done.reduce((sum, part) => sum + part, 0)) / found.seconds);
        },
      },
    );
    made[i] = ran;
    if (!ran.file) throw new Failure('convert', { cause: lastWords(ran.log) });
  };

  try {
    let next = 0;
    const engine = async () => {
      while (next < pieces.length) await convert(next++);
    };
    const running = Array.from({ length: engines }, engine);
    await Promise.all(running).catch(async (error) => {
      failed.abort();
      // Pieces that were finished at that moment are removed, too.
      await Promise.allSettled(running);
      throw error;
    });
    const inputs = Object.fromEntries(made.map(({ file }, i) => [`piece${i}`, file!]));
    const list = pieces.map((piece, i) => `file 'piece${i}'\nduration ${decimal(lengthOf(piece))}\n`);
    return await runFfmpeg(
      [
        ...['-f', 'concat', '-safe', '0', '-i', 'list', '-i', 'camera', '-map', '0:v', ...sound],
        ...['-c:v', 'copy', '-y', name],
      ],
      {
        inputs: { ...inputs, camera, list: new Blob(list) },
        output: { name, type: 'video/mp4', use: 'media' },
        seconds: found.seconds,
        signal,
        onProgress: (fraction) => tell(1 - JOIN + JOIN * fraction),
      },
    );
  } finally {
    for (const ran of made) await ran?.discard();
  }
}
