/** A master by way of an ordinary export, for browsers whose pictures have 8 bits a colour. */
import { cancelled } from '../../../../shell';
import { exportedPart, formatTimecode, frameRate, VX, vExportRun } from '../../../core';
import { lastWords, runFfmpeg } from '../ffmpeg/engine';
import { fileArgs, MASTER_CODECS, type MasterKey, type MasterSize, pictureArgs } from './codecs';

/** Megabits in a second: so many that the second coding has nothing to add. */
const MBPS: Readonly<Record<MasterSize, number>> = { 720: 40, 1080: 80, 2160: 200 };

export async function renderMasterStd(
  key: MasterKey,
  size: MasterSize,
  range: boolean,
  signal: AbortSignal,
  tell: (fraction: number, status?: string) => void,
): Promise<Blob> {
  const rate = frameRate();
  const [from] = exportedPart(range);
  const movie = await vExportRun({
    name: VX.pname || 'My video',
    res: size,
    fps: rate,
    q: 'max',
    mbps: MBPS[size],
    codec: 'avc',
    range,
    returnBlob: true,
    ui: { set: tell },
    pre: (fraction) => 0.04 + 0.56 * fraction,
    label: 'Rendering',
    isCancelled: () => signal.aborted,
  });
  if (movie === 'cancel' || signal.aborted) throw cancelled();
  // The exporter has said why.
  if (!(movie instanceof Blob)) throw cancelled();
  tell(0.6, 'Writing the master…');
  const { container } = MASTER_CODECS[key];
  const name = `master.${container}`;
  const { code, file, log } = await runFfmpeg(
    ['-i', 'movie', ...pictureArgs(key, rate), ...fileArgs(formatTimecode(from, rate, 1), name)],
    {
      inputs: { movie },
      output: { name, type: container === 'mov' ? 'video/quicktime' : 'application/mxf' },
      signal,
      onProgress: (done) => tell(0.6 + 0.38 * done, `Writing the master · ${Math.round(100 * done)}%`),
    },
  );
  if (code === 0 && file) return file;
  console.error('[master]', lastWords(log));
  throw new Error('encode');
}
