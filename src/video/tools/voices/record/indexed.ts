/** Browsers record without an index, as they can't know the end: players go through all of an hour to open it. */
import type { StreamTargetChunk } from 'mediabunny';
import { growFile } from '../../../core';

/** The same pictures and sounds in a file with an index; the given one where that can't be. */
export async function withIndex(file: File, onProgress: (fraction: number) => void): Promise<File> {
  const destination = await growFile(file.type, Number.POSITIVE_INFINITY, 'media');
  try {
    const {
      ALL_FORMATS,
      BlobSource,
      Conversion,
      Input,
      Mp4OutputFormat,
      Output,
      StreamTarget,
      WebMOutputFormat,
    } = await import('mediabunny');
    const input = new Input({ source: new BlobSource(file), formats: ALL_FORMATS });
    const stream = new WritableStream<StreamTargetChunk>({ write: (chunk) => destination.write(chunk) });
    const format = file.type.includes('mp4')
      ? new Mp4OutputFormat({ fastStart: false })
      : new WebMOutputFormat();
    const output = new Output({ format, target: new StreamTarget(stream, { chunked: true }) });
    const conversion = await Conversion.init({ input, output });
    if (!conversion.isValid || conversion.discardedTracks.length > 0) throw new Error('tracks are missing');
    conversion.onProgress = onProgress;
    await conversion.execute();
    return new File([(await destination.finish())!], file.name, { type: file.type });
  } catch {
    await destination.abandon();
    return file;
  }
}
