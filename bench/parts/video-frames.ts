/** Runs in the page: a video's frames as the editor gives them, against the platform's decoder and player alone. */
import { hiddenVideo, releaseVideo, seekVideo, videoEvent } from '../../src/shell/media/hidden-video';
import { scanVideo } from '../../src/video/core/auto/frames/sample-video';
import { openVideo } from '../../src/video/core/media/frames/frame-source';
import { readMedia } from '../../src/video/core/media/import/import-media';
import { tablePackets } from '../../src/video/core/media/packets/table-packets';
import type { MediaRecord } from '../../src/video/core/types';

async function milliseconds(work: () => Promise<void>): Promise<number> {
  const began = performance.now();
  await work();
  return performance.now() - began;
}

export async function read(file: File): Promise<{ media: MediaRecord; ms: number }> {
  let media: MediaRecord | undefined;
  const ms = await milliseconds(async () => {
    media = await readMedia(file, 1);
  });
  // Its filmstrip would take part of the decoder's time.
  while (media!.strip!.length < 2) await new Promise((resolve) => setTimeout(resolve, 100));
  return { media: media!, ms };
}

/** What the platform's decoder takes for the first frames when nobody asks for anything else. */
async function decodeAlone(media: MediaRecord, frames: number): Promise<number> {
  const packets = tablePackets(media.file, media.demux!.video!);
  const chunks: EncodedVideoChunk[] = [];
  for await (const { key, time, data } of packets.from(0)) {
    chunks.push(
      new EncodedVideoChunk({
        type: key ? 'key' : 'delta',
        timestamp: time * 1e6,
        data: data as Uint8Array<ArrayBuffer>,
      }),
    );
    if (chunks.length === frames) break;
  }
  return milliseconds(async () => {
    const decoder = new VideoDecoder({ output: (frame) => frame.close(), error: console.error });
    decoder.configure(packets.config);
    for (const chunk of chunks) decoder.decode(chunk);
    await decoder.flush();
    decoder.close();
  });
}

/** Frames a second: as an export asks for them, and from a decoder that is simply fed. */
export async function inOrder(
  media: MediaRecord,
  frames: number,
  rate: number,
): Promise<[ours: number, bare: number]> {
  const ours = await milliseconds(async () => {
    const source = await openVideo(media);
    for (let i = 0; i < frames; i++) await source.at(i / rate);
    source.close();
  });
  const bare = await decodeAlone(media, frames);
  return [(1000 * frames) / ours, (1000 * frames) / bare];
}

/** Milliseconds until a picture from anywhere is there: ours, and the media element's own seek. */
export async function anywhere(media: MediaRecord, times: number[]): Promise<[ours: number, element: number]> {
  const source = await openVideo(media);
  const video = hiddenVideo(media.url);
  await videoEvent(video, 'loadeddata', 60_000);
  let ours = 0;
  let element = 0;
  for (const t of times) {
    ours += await milliseconds(async () => void (await source.at(t)));
    element += await milliseconds(async () => void (await seekVideo(video, t, 60_000)));
  }
  source.close();
  releaseVideo(video);
  return [ours / times.length, element / times.length];
}

/** Milliseconds to look through the first part of a video, and for the decoder alone to give the same frames. */
export async function lookThrough(
  media: MediaRecord,
  seconds: number,
  frames: number,
): Promise<[ours: number, bare: number]> {
  const ours = await milliseconds(async () => void (await scanVideo(media, 0, seconds, 0.5)));
  return [ours, await decodeAlone(media, frames)];
}
