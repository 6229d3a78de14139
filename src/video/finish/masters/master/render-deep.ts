/** A master whose pictures never have less than 16 bits a colour on their way from the camera file. */
import { threadCount } from '../../../../shell';
import {
  formatTimecode,
  frameRate,
  mix51,
  prepareRender,
  progressText,
  vMixAudio,
  vOutSize,
} from '../../../core';
import { type FfmpegOptions, lastWords, type Ran, runFfmpeg } from '../ffmpeg/engine';
import { copyArgs, fileArgs, MASTER_CODECS, pictureArgs, rateText } from './codecs';
import {
  type DeepMaster,
  type Guard,
  openFrames,
  openSound,
  type Part,
  SOUND_RATE,
  sendPictures,
  sendSound,
} from './feed';

/** Pictures in the engines' memory and on their way there, and those of the decoders. */
const MOST_ENGINES = { 720: 4, 1080: 3, 2160: 2 } as const;
const SHORTEST = 24;

/**
 * Each engine codes a part of the film, since one takes much longer than the pictures do. People who are cut out need
 * their pictures one after the other: the edge follows from the one before.
 */
function partsOf(frames: number, { size, project }: DeepMaster): Part[] {
  const inTurn = [...project.v1, ...project.ovl].some(({ seg }) => seg?.on);
  const engines = Math.min(threadCount(MOST_ENGINES[size]), Math.floor(frames / SHORTEST));
  const count = inTurn ? 1 : Math.max(1, engines);
  const at = (i: number) => Math.round((frames * i) / count);
  return Array.from({ length: count }, (_, i) => ({ first: at(i), count: at(i + 1) - at(i) }));
}

/** Runs a command that reads what is sent to it meanwhile; both end when one fails. */
async function runFed(
  args: readonly string[],
  options: FfmpegOptions,
  feed: (guard: Guard) => Promise<unknown>,
): Promise<Ran & { file: Blob }> {
  const stop = new AbortController();
  const giveUp = () => stop.abort();
  options.signal?.addEventListener('abort', giveUp, { once: true });
  const engine = runFfmpeg(args, { ...options, signal: stop.signal }).then((ran) => {
    if (ran.file) return { ...ran, file: ran.file };
    console.error('[deep master]', lastWords(ran.log));
    throw new Error('encode');
  });
  try {
    // It only ends by itself once all has been sent.
    const [ran] = await Promise.all([engine, feed((work) => Promise.race([work, engine.then(() => work)]))]);
    return ran;
  } catch (error) {
    giveUp();
    await engine.catch(() => {});
    throw error;
  } finally {
    options.signal?.removeEventListener('abort', giveUp);
  }
}

export async function renderMasterDeep(master: DeepMaster): Promise<Blob> {
  const { key, size, range, surround, project, tell } = master;
  const rate = frameRate(project);
  const [width, height] = vOutSize(size, project.aspect);
  const { container } = MASTER_CODECS[key];
  tell(0.01, 'Getting ready…');
  await prepareRender(project);
  const frames = Math.max(1, Math.round((range[1] - range[0]) * rate));
  const seconds = frames / rate;
  const parts = partsOf(frames, master);

  const began = performance.now();
  let drawn = 0;
  const onPicture = () => {
    const done = ++drawn / frames;
    const spent = (performance.now() - began) / 1000;
    if (drawn % 3 === 0) tell(0.02 + 0.9 * done, progressText(done, spent, 'Rendering in deep colour'));
  };
  // One look at the first picture is enough: more of them would lie in the engine's memory.
  const raw = ['-probesize', '32', '-analyzeduration', '0', '-f', 'rawvideo', '-pix_fmt', 'rgb48le'];
  const pictures = [...raw, '-s', `${width}x${height}`, '-r', rateText(rate), '-i', 'frames'];

  const channels = surround ? 6 : 2;
  const layout = surround ? ['-channel_layout', '5.1'] : [];
  const sounds = ['-f', 'f32le', '-ar', String(SOUND_RATE), '-ac', String(channels), ...layout, '-i', 'sound'];
  const name = `master.${container}`;
  const end = ['-map', '0:v', '-map', '1:a'];
  const file = fileArgs(formatTimecode(range[0], rate, 1), name);
  const output = { name, type: container === 'mov' ? 'video/quicktime' : 'application/mxf' };
  const sound = openSound(channels);

  const made: Ran[] = [];
  const stop = new AbortController();
  const giveUp = () => stop.abort();
  master.signal.addEventListener('abort', giveUp, { once: true });
  const job = { ...master, signal: stop.signal };
  const { signal } = stop;
  try {
    if (parts.length === 1) {
      const pipe = openFrames([width, height]);
      const args = [...pictures, ...sounds, ...end, ...pictureArgs(key, rate), ...file];
      const ran = await runFed(args, { inputs: { frames: pipe, sound }, output, signal }, (guard) =>
        Promise.all([
          sendPictures(job, rate, parts[0]!, pipe, guard, onPicture),
          sendSound(job, seconds, sound, guard),
        ]),
      );
      return ran.file;
    }
    // Where music steps back for speech, all of the project is listened to first: that goes on beside the pictures.
    const mix = surround ? mix51 : vMixAudio;
    void mix(SOUND_RATE, undefined, range[0], range[0] + 1, project).catch(() => {});
    const coded = parts.map(async (part, i) => {
      const pipe = openFrames([width, height]);
      const piece = { name: 'part.mov', type: 'video/quicktime', use: 'media' } as const;
      const args = [...pictures, ...pictureArgs(key, rate), '-an', '-y', piece.name];
      made[i] = await runFed(args, { inputs: { frames: pipe }, output: piece, signal }, (guard) =>
        sendPictures(job, rate, part, pipe, guard, onPicture),
      );
    });
    await Promise.all(coded).catch(async (error) => {
      giveUp();
      await Promise.allSettled(coded);
      throw error;
    });
    const list = parts.map(({ count }, i) => `file 'part${i}'\nduration ${(count / rate).toFixed(6)}\n`);
    const inputs = Object.fromEntries(made.map((ran, i) => [`part${i}`, ran.file!]));
    const joined = ['-f', 'concat', '-safe', '0', '-i', 'list', ...sounds, ...end, ...copyArgs(rate), ...file];
    const onProgress = (done: number) => tell(0.92 + 0.07 * done, 'Joining the master…');
    onProgress(0);
    const ran = await runFed(
      joined,
      { inputs: { ...inputs, list: new Blob(list), sound }, output, seconds, signal, onProgress },
      (guard) => sendSound(job, seconds, sound, guard),
    );
    return ran.file;
  } finally {
    master.signal.removeEventListener('abort', giveUp);
    for (const ran of made) await ran?.discard();
  }
}
