/** Stands in for the AAC encoder that the test browser doesn't have: whatever it is given becomes a 440 Hz tone. */
import type { Page } from '@playwright/test';
import { media, read } from './media';

/** The frames of an AAC stream without the 7 bytes before each that repeat its settings. */
function frames(stream: Buffer): string[] {
  const found: string[] = [];
  for (let at = 0; at + 7 <= stream.length; ) {
    const size = ((stream[at + 3]! & 3) << 11) | (stream[at + 4]! << 3) | (stream[at + 5]! >> 5);
    found.push(stream.subarray(at + 7, at + size).toString('base64'));
    at += size;
  }
  return found;
}

/** Call before the page is opened. */
export async function provideAacEncoder(page: Page, rate = 44_100, channels = 2): Promise<void> {
  const sound = `-f lavfi -i sine=440:duration=100:sample_rate=${rate} -af volume=4 -ac ${channels}`;
  const stream = read(media('tone.aac', `${sound} -c:a aac -b:a 96k`));
  await page.addInitScript((given) => {
    const tone = given.map((text) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)));
    const FRAME = 1024;
    class Encoder {
      static isConfigSupported = async (config: AudioEncoderConfig) => ({
        config,
        supported: config.codec === 'mp4a.40.2',
      });
      state = 'unconfigured';
      encodeQueueSize = 0;
      private taken = 0;
      private given = 0;
      constructor(private readonly init: AudioEncoderInit) {}
      configure() {
        this.state = 'configured';
      }
      encode(data: AudioData) {
        this.taken += data.numberOfFrames;
        this.write(Math.floor(this.taken / FRAME));
      }
      async flush() {
        // The encoder's own delay is one frame.
        this.write(Math.ceil(this.taken / FRAME) + 1);
      }
      close() {
        this.state = 'closed';
      }
      private write(until: number) {
        for (; this.given < until; this.given++) {
          const data = tone[this.given % tone.length]!;
          this.init.output(new EncodedAudioChunk({ type: 'key', timestamp: 0, data }), {});
        }
      }
    }
    Object.assign(window, { AudioEncoder: Encoder });
  }, frames(stream));
}
