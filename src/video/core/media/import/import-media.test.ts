/*
 * Checks that `readMedia` passes on the error when the video reader fails on a real WebM film,
 * without trying it as a photo.
 */
import { BufferTarget, EncodedPacket, EncodedVideoPacketSource, Output, WebMOutputFormat } from 'mediabunny';
import { expect, test, vi } from 'vitest';
import { readMedia } from './import-media';

// `holdingOf` isn't replaced, so it has the film's own bytes to judge by.
vi.mock('./video-file', () => ({ readVideo: () => Promise.reject(new Error('no memory')) }));

async function film(): Promise<File> {
  const target = new BufferTarget();
  const output = new Output({ format: new WebMOutputFormat(), target });
  const pictures = new EncodedVideoPacketSource('vp8');
  output.addVideoTrack(pictures);
  await output.start();
  const decoderConfig = { codec: 'vp8', codedWidth: 16, codedHeight: 16 };
  await pictures.add(new EncodedPacket(new Uint8Array(9), 'key', 0, 1), { decoderConfig });
  await output.finalize();
  return new File([target.buffer!], 'film.webm', { type: 'video/webm' });
}

test('a film that can’t be read for the moment never becomes a photo, even where browsers show films as pictures', async () => {
  const shown = vi.fn(() => Promise.reject(new Error('a film')));
  vi.stubGlobal('createImageBitmap', shown);
  await expect(readMedia(await film())).rejects.toThrow('no memory');
  // The error alone wouldn't show this: `readAsCalled` throws the same first one after its other
  // readers have failed too.
  expect(shown).not.toHaveBeenCalled();
  vi.unstubAllGlobals();
});
