/** Files that no browser opens, made into an edit copy that every part of the editor can work with. */
import { cancelled, Failure, showProgressModal } from '../../../../shell';
import { type ProMediaInfo, progressText } from '../../../core';
import { lastWords, prepareFfmpeg, runFfmpeg } from '../ffmpeg/engine';
import { withoutExtension } from './pro-media';
import { type ProbeInfo, parseProbeLog } from './probe';

/** Larger pictures get an easier coding, which plays more smoothly. */
const WIDE = 2560;
const COPY = 'conv.mp4';

/** Cameras record two microphones as two streams, which belong together. */
function soundArgs(aud: ProbeInfo['aud']): string[] {
  if (aud.length === 0) return [];
  const areTwo = aud.length > 1 && aud.slice(0, 2).every(({ lay }) => lay === 'mono');
  return areTwo ? ['-filter_complex', '[0:a:0][0:a:1]amerge=inputs=2[a]', '-map', '[a]'] : ['-map', '0:a:0'];
}

export function convertArgs({ vcodec, w, aud }: ProbeInfo): string[] {
  const wide = w > WIDE;
  const pictures = [
    ...['-c:v', 'libx264', '-preset', 'ultrafast', '-crf', wide ? '22' : '18', '-pix_fmt', 'yuv420p'],
    ...(wide ? ['-tune', 'fastdecode'] : []),
    ...['-g', '30'],
  ];
  return [
    ...['-i', 'camera', '-map', '0:v:0?', ...soundArgs(aud)],
    ...(vcodec ? pictures : []),
    ...(aud.length > 0 ? ['-c:a', 'aac', '-b:a', '256k', '-ac', '2'] : []),
    ...['-y', COPY],
  ];
}

export interface EditCopy {
  file: File;
  info: ProMediaInfo;
}

/** Fails with "cancel", "network", "unreadable" or "convert". */
export async function convertForEditing(camera: File): Promise<EditCopy> {
  const stop = new AbortController();
  const { signal } = stop;
  const modal = showProgressModal(`Opening ${camera.name}`, () => stop.abort());
  const inputs = { camera };
  try {
    await prepareFfmpeg(modal.set);
    if (signal.aborted) throw cancelled();
    modal.set(0.05, 'Reading the file…');
    // It says what it has found, and complains that there is nothing to be made of it.
    const found = parseProbeLog((await runFfmpeg(['-i', 'camera'], { inputs, signal })).log);
    if (!found.vcodec && found.aud.length === 0) throw new Failure('unreadable');
    const began = performance.now();
    const type = found.vcodec ? 'video/mp4' : 'audio/mp4';
    const { code, file, log } = await runFfmpeg(convertArgs(found), {
      inputs,
      signal,
      output: { name: COPY, type, use: 'media' },
      onProgress(done) {
        const seconds = (performance.now() - began) / 1000;
        modal.set(0.08 + 0.9 * done, progressText(done, seconds, 'Converting for editing'));
      },
    });
    if (code !== 0 || !file) throw new Failure('convert', { cause: lastWords(log) });
    const name = withoutExtension(camera.name) || 'Clip';
    const { vcodec, tc, fps, w, h } = found;
    return {
      file: new File([file], `${name}.${found.vcodec ? 'mp4' : 'm4a'}`, { type }),
      info: { name: camera.name, ...(vcodec && { vcodec }), ...(tc && { tc }), fps, w, h },
    };
  } finally {
    modal.close();
  }
}
