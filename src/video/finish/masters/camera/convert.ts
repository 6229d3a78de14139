/** Files that no browser opens, made into an edit copy that every part of the editor can work with. */
import { Failure, withProgress } from '../../../../shell';
import { type ProMediaInfo, progressText } from '../../../core';
import { lastWords, prepareFfmpeg, type Ran, runFfmpeg } from '../ffmpeg/engine';
import { editPicture, probeCamera } from './picture';
import { convertInPieces, enginesFor, planPieces } from './pieces';
import { withoutExtension } from './pro-media';
import type { ProbeInfo } from './probe';

/** Larger pictures get an easier coding, which plays more smoothly. */
const WIDE = 2560;
const COPY = 'conv.mp4';

/** Cameras record two microphones as two streams, which belong together. */
function soundArgs(aud: ProbeInfo['aud'], input: number): string[] {
  // Streams are mapped by name, so with no arguments here the copy simply has no sound.
  if (aud.length === 0) return [];
  // Only the first two streams are looked at. Four mono streams give a copy of the first two; a
  // stereo stream followed by others gives the stereo one alone.
  const areTwo = aud.length > 1 && aud.slice(0, 2).every(({ lay }) => lay === 'mono');
  const both = `[${input}:a:0][${input}:a:1]amerge=inputs=2[a]`;
  const from = areTwo ? ['-filter_complex', both, '-map', '[a]'] : ['-map', `${input}:a:0`];
  // A single mono stream becomes two channels as well, so each copy with sound has the same
  // layout.
  return [...from, '-c:a', 'aac', '-b:a', '256k', '-ac', '2'];
}

/** A picture to jump to stands every 30 frames: editing jumps all the time. */
function pictureArgs(wide: boolean): string[] {
  // A lower number is finer: 18 up to a width of 2560, 22 above it.
  const coding = ['-c:v', 'libx264', '-preset', 'ultrafast', '-crf', wide ? '22' : '18', '-pix_fmt', 'yuv420p'];
  return [...coding, ...(wide ? ['-tune', 'fastdecode'] : []), '-g', '30'];
}

type Convert = { signal: AbortSignal; tell(fraction: number): void };

function convert(camera: File, found: ProbeInfo, { signal, tell }: Convert): Promise<Ran> {
  const { vcodec, w, aud } = found;
  const pictures = pictureArgs(w > WIDE);
  const engines = enginesFor(w > WIDE);
  // A single piece comes back for sound alone, an unknown frame rate, less than 10 seconds or one
  // engine. With six engines, 120 seconds make six pieces of 20.
  const pieces = planPieces(found, engines);
  if (pieces.length > 1) {
    // When pieces are joined, their list is input 0 and the camera's file input 1; in the single
    // run below the camera's file is input 0.
    const sound = soundArgs(aud, 1);
    return convertInPieces(COPY, { camera, found, pieces, engines, pictures, sound, signal, tell });
  }
  // The question mark lets the run go on when there is no picture stream, and then no filter or
  // picture coding is given either.
  const args = [
    '-i',
    'camera',
    '-map',
    '0:v:0?',
    ...(vcodec ? ['-vf', editPicture(found), ...pictures] : []),
    ...soundArgs(aud, 0),
    '-y',
    COPY,
  ];
  return runFfmpeg(args, {
    inputs: { camera },
    output: { name: COPY, type: vcodec ? 'video/mp4' : 'audio/mp4', use: 'media' },
    signal,
    onProgress: tell,
  });
}

export interface EditCopy {
  file: File;
  info: ProMediaInfo;
}

/** Fails with "cancel", "network", "unreadable" or "convert". */
export function convertForEditing(camera: File): Promise<EditCopy> {
  return withProgress(`Opening ${camera.name}`, async (dialog, signal) => {
    await prepareFfmpeg(dialog.set);
    // The preparation isn't given the signal, so a cancel during it takes effect here, before the
    // file is read.
    signal.throwIfAborted();
    dialog.set(0.05, 'Reading the file…');
    const found = await probeCamera(camera, signal);
    // Sound alone is enough to go on; only a file with neither picture nor sound is refused.
    if (!found.vcodec && found.aud.length === 0) throw new Failure('unreadable');
    // The clock starts after loading and probing, so the time told by progressText rests on the
    // conversion alone.
    const began = performance.now();
    const type = found.vcodec ? 'video/mp4' : 'audio/mp4';
    const tell = (done: number) => {
      const seconds = (performance.now() - began) / 1000;
      // The conversion fills the bar from 0.08 to 0.98, after the 0.05 set for reading; half done
      // shows as 0.53.
      dialog.set(0.08 + 0.9 * done, progressText(done, seconds, 'Converting for editing'));
    };
    const { file, log } = await convert(camera, found, { signal, tell });
    // A run that fails may still return, without a file, so this has to be tested; the end of the
    // log goes along as the cause.
    if (!file) throw new Failure('convert', { cause: lastWords(log) });
    // A name that is all extension, such as ".mov", leaves nothing and becomes "Clip".
    const name = withoutExtension(camera.name) || 'Clip';
    const { vcodec, tc, fps, w, h } = found;
    // The copy gets a new ending, "A001.mxf" becoming "A001.mp4", while info keeps the camera's
    // full name. A codec or timecode that wasn't found is left out instead of being stored empty.
    return {
      file: new File([file], `${name}.${found.vcodec ? 'mp4' : 'm4a'}`, { type }),
      info: { name: camera.name, ...(vcodec && { vcodec }), ...(tc && { tc }), fps, w, h },
    };
  });
}
