/*
 * Checks the audio editor's sound in both directions, with real media on either side. For saving,
 * `encode` makes a known stereo tone inside the page, runs it through the page's encoder and
 * writes the bytes to disk, where `expectTones` measures the decoded samples. For opening,
 * generated files are handed to the editor, and its toast or the rate and samples that the page
 * then holds are compared with what went in. Replaced routes, encoders and decoders are put in
 * place before `editor.open`, so that the page meets them from its start.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { decode, expect, media, probe, read, test } from './kit';

/**
 * Only the page has this object, so it can be used inside functions given to `page.evaluate` and
 * not in the test's own process.
 */
declare const __velmoranAudio: {
  encodeAs(
    format: string,
    ch: Float32Array[],
    rate: number,
    tags: { title?: string },
    progress?: (fraction: number) => void,
  ): Promise<Blob>;
  A_(): { ch: Float32Array[]; sr: number };
};

const SECONDS = 3;

/** Saves three seconds of a stereo tone at 48 kHz in a format, through the program's own encoders. */
async function encode(page: Page, format: string, file: string): Promise<number[]> {
  // The callback runs in the browser and can't see the test's variables, so the format and the
  // length are passed as arguments. Its result is serialised on the way back, which is why the
  // sound returns as base64 text and not as a Blob.
  const { text, steps } = await page.evaluate(
    async ([id, seconds]) => {
      // 500 Hz and 700 Hz both fit a whole number of waves into three seconds (1500 and 2100), so
      // `strength` finds practically nothing of one in the other.
      const made = (frequency: number) =>
        Float32Array.from(
          { length: 48_000 * seconds },
          (_, i) => 0.5 * Math.sin((2 * Math.PI * frequency * i) / 48_000),
        );
      const progress: number[] = [];
      const blob = await __velmoranAudio.encodeAs(id, [made(500), made(700)], 48_000, { title: 'Tone' }, (p) =>
        progress.push(p),
      );
      const reader = new FileReader();
      reader.readAsDataURL(blob);
      // The load event comes in a later task, so setting the handler after the read has begun
      // doesn't miss it.
      await new Promise((done) => (reader.onload = done));
      return { text: String(reader.result).split(',')[1]!, steps: progress };
    },
    [format, SECONDS] as const,
  );
  writeFileSync(file, Buffer.from(text, 'base64'));
  return steps;
}

/** The size of a frequency in a sound, 1 for a full sine. */
function strength(x: Float32Array, frequency: number, rate: number): number {
  // Adds up the sound against a cosine and a sine; the length of that pair doesn't depend on the
  // phase, so a codec's small shift in time does no harm. A sine of height 0.5 over N samples
  // gives N / 4, and 2 · (N / 4) / N is 0.5 again.
  let re = 0;
  let im = 0;
  for (let i = 0; i < x.length; i++) {
    re += x[i]! * Math.cos((2 * Math.PI * frequency * i) / rate);
    im += x[i]! * Math.sin((2 * Math.PI * frequency * i) / rate);
  }
  return (2 * Math.hypot(re, im)) / x.length;
}

/** `over` samples may follow the end: not every reader cuts the last frame. */
function expectTones(file: string, over = 0): void {
  const [left, right] = decode(file, 2, 48_000);
  // Three seconds are 144,000 samples. Fewer always fail, and with `over` at 0 the count must be
  // exact.
  expect(left!.length - SECONDS * 48_000).toBeGreaterThanOrEqual(0);
  expect(left!.length - SECONDS * 48_000).toBeLessThanOrEqual(over);
  // One digit allows a difference of just under 0.05. Testing the left channel for 700 Hz as well
  // shows up channels that were swapped or mixed.
  expect(strength(left!, 500, 48_000)).toBeCloseTo(0.5, 1);
  expect(strength(left!, 700, 48_000)).toBeLessThan(0.01);
  expect(strength(right!, 700, 48_000)).toBeCloseTo(0.5, 1);
}

test('sound is saved in each format, off the page’s thread', async ({ editor, page }, info) => {
  await editor.open('audio');
  for (const [format, codec] of [
    ['wav-24', 'pcm_s24le'],
    ['flac-16', 'flac'],
    ['mp3-320', 'mp3'],
  ] as const) {
    const file = info.outputPath(`${format}.bin`);
    const steps = await encode(page, format, file);
    // The first step is compared with 0 and each later one with the step before it, so progress
    // may pause but not fall back or pass 1.
    expect(steps.every((step, i) => step >= (steps[i - 1] ?? 0) && step <= 1)).toBe(true);
    expect(probe(file).streams[0]).toMatchObject({ codec_name: codec, sample_rate: '48000', channels: 2 });
    expectTones(file);
  }
});

test('where the browser has an AAC encoder, M4A files begin and end with the sound', async ({
  editor,
  page,
}, info) => {
  // This browser has none: ffmpeg's stands in for it, with the headers that some platforms put before frames.
  await page.exposeFunction('aac', (text: string, channels: number, rate: number) => {
    // Raw samples have no header, so ffmpeg has to be told their type, rate and channel count.
    const input = ['-f', 'f32le', '-ar', String(rate), '-ac', String(channels), '-i', '-'];
    // In an ADTS stream each frame starts with a header that holds its length; `flush` below
    // depends on that to cut the stream up.
    const output = ['-c:a', 'aac', '-b:a', '192k', '-f', 'adts', '-'];
    const sound = Buffer.from(text, 'base64');
    return execFileSync('ffmpeg', ['-v', 'error', ...input, ...output], { input: sound }).toString('base64');
  });
  // An init script runs before the page's own scripts, so the program finds this class when it
  // first looks for an encoder.
  await page.addInitScript(() => {
    const { aac } = globalThis as unknown as { aac(t: string, c: number, r: number): Promise<string> };
    class Encoder {
      static isConfigSupported = async (config: AudioEncoderConfig) => ({ supported: true, config });
      state = 'configured';
      /**
       * Stays 0, so code that holds back while the queue is long never waits here.
       */
      encodeQueueSize = 0;
      private given: Float32Array[] = [];
      private config!: AudioEncoderConfig;
      constructor(private readonly init: { output(chunk: object, about: object): void }) {}
      configure(config: AudioEncoderConfig) {
        this.config = config;
      }
      encode(data: AudioData) {
        const channels = Array.from({ length: data.numberOfChannels }, (_, planeIndex) => {
          const samples = new Float32Array(data.numberOfFrames);
          data.copyTo(samples, { planeIndex, format: 'f32-planar' });
          return samples;
        });
        // Interleaves the channels, as ffmpeg expects them: in stereo, i = 5 takes channel 1,
        // frame 2.
        this.given.push(
          Float32Array.from(
            { length: data.numberOfFrames * channels.length },
            (_, i) => channels[i % channels.length]![Math.floor(i / channels.length)]!,
          ),
        );
      }
      /**
       * Nothing is encoded before this call. All the collected sound goes to ffmpeg in one piece,
       * and every frame has been handed to `output` by the time the promise resolves.
       */
      async flush() {
        const bytes = new Uint8Array(await new Blob(this.given as BlobPart[]).arrayBuffer());
        let text = '';
        // Goes in slices because each byte becomes an argument of the call, and millions of
        // arguments would overflow the stack.
        for (let i = 0; i < bytes.length; i += 8192)
          text += String.fromCharCode(...bytes.subarray(i, i + 8192));
        const stream = atob(await aac(btoa(text), this.config.numberOfChannels, this.config.sampleRate));
        for (let at = 0; at < stream.length; ) {
          const byte = (i: number) => stream.charCodeAt(at + i);
          // The length has 13 bits, spread over bytes 3 to 5. With 0 in the low bits of byte 3, 50
          // in byte 4 and 5 in the top three bits of byte 5, it is 50 · 8 + 5 = 405. It counts the
          // header too, so adding it to `at` lands on the next frame.
          const byteLength = ((byte(3) & 3) << 11) | (byte(4) << 3) | (byte(5) >> 5);
          const frame = Uint8Array.from({ length: byteLength }, (_, i) => byte(i));
          this.init.output({ byteLength, copyTo: (to: Uint8Array) => to.set(frame) }, {});
          at += byteLength;
        }
      }
      close() {
        this.state = 'closed';
      }
    }
    Object.assign(globalThis, { AudioEncoder: Encoder });
  });
  await editor.open('audio');
  const file = info.outputPath('tone.m4a');
  await encode(page, 'm4a-256', file);
  expect(probe(file)).toMatchObject({
    format: { duration: '3.000000' },
    streams: [{ codec_name: 'aac', sample_rate: '48000', channels: 2 }],
  });
  // AAC codes 1024 samples at a time, and 144,000 isn't a multiple of that, so up to one frame may
  // be left over. The container's duration above still has to be exact.
  expectTones(file, 1024);
});

test('a file keeps the rate at which it was made, whatever the computer plays at', async ({ editor, page }) => {
  await editor.open('audio');
  const tone = '-f lavfi -i sine=1000:duration=2:sample_rate=';
  for (const [name, args, rate] of [
    ['high.flac', `${tone}96000`, 96_000],
    ['film.mp3', `${tone}48000`, 48_000],
    ['phone.m4a', `${tone}32000`, 32_000],
    ['old.wav', `${tone}22050 -c:a pcm_u8`, 22_050],
  ] as const) {
    await editor.pick(() => page.keyboard.press('Control+o'), media(name, args));
    // Opening goes on after the file was picked, hence the poll. Neighbouring files differ in
    // rate, so the one before can't satisfy it.
    await expect.poll(() => page.evaluate(() => __velmoranAudio.A_().sr), { message: name }).toBe(rate);
    expect(await page.evaluate(() => __velmoranAudio.A_().ch[0]!.length)).toBe(2 * rate);
  }
});

test('a sound file that is cut off, or that can’t be read, says what is the matter', async ({
  editor,
  page,
}) => {
  const tone = '-f lavfi -i sine=440:duration=6 -ac 2';
  const open = (file: string | { name: string; mimeType: string; buffer: Buffer }) =>
    editor.pick(() => page.locator('#bOpen').click(), file);
  // The first file needs a part of the program that doesn't come.
  await page.route(/\/sound-worker/, (route) => route.abort());
  editor.expectError(/ERR_FAILED/);
  await editor.open('audio');
  await open(media('tone.wav', tone));
  await expect(editor.toast()).toContainText("“tone.wav” couldn't be opened: a part of the program");
  // The page isn't reloaded, so the same file opens below only if the failed load of that part can
  // be repeated.
  await page.unroute(/\/sound-worker/);

  for (const [name, args] of [
    ['tone.wav', ''],
    ['tone.flac', ' -sample_fmt s32 -ar 192000'],
    ['tone.mp3', ''],
    ['tone.ogg', ' -c:a libvorbis'],
    ['tone.m4a', ' -movflags +faststart'],
  ] as const) {
    const file = media(name, tone + args);
    await open(file);
    await expect(editor.toast()).toHaveText(`Opened ${name}`);
    // Only the FLAC file asks for another rate; the others keep the 44,100 Hz that ffmpeg's sine
    // source has by default.
    const rate = name.endsWith('flac') ? 192_000 : 44_100;
    expect(await page.evaluate(() => __velmoranAudio.A_().sr)).toBe(rate);

    const whole = read(file);
    const half = whole.subarray(0, whole.length / 2);
    await open({ name: `half-${name}`, mimeType: '', buffer: half });
    await expect(editor.toast()).toHaveText(`Opened half-${name}. Its end is missing: the file was cut off.`);
  }

  // WAV and M4A files opened above, so for the last two the answer has to come from the codec
  // inside and not from the name.
  for (const [name, format, args] of [
    ['tone.aiff', 'AIFF', ''],
    ['message.wav', 'ADPCM', ' -c:a adpcm_ima_wav'],
    ['lossless.m4a', 'Apple Lossless', ' -c:a alac'],
  ] as const) {
    await open(media(name, tone + args));
    await expect(editor.toast()).toContainText(
      `“${name}” is in a format that this browser can't read (${format})`,
    );
  }
});

test('a recording that is too long for the browser to decode at once is opened all the same', async ({
  editor,
  page,
}) => {
  // Both live and offline audio contexts inherit this method, so the browser's own decoding fails
  // whichever is used.
  await page.addInitScript(() => {
    BaseAudioContext.prototype.decodeAudioData = () =>
      Promise.reject(new DOMException('Unable to decode audio data', 'EncodingError'));
  });
  await editor.open('audio');
  // A tone that begins after an hour.
  const long = media('lecture.mp3', '-f lavfi -i sine=440:d=10:r=8000 -af adelay=3600000 -b:a 8k');
  await editor.pick(() => page.locator('#bOpen').click(), long);
  await expect(editor.toast()).toHaveText('Opened lecture.mp3', { timeout: 60_000 });
  // The peak is worked out in the page, so that one number crosses to the test and not the samples
  // of an hour.
  const loudest = (from: number, to: number) =>
    page.evaluate(
      ([a, b]) => {
        const { ch, sr } = __velmoranAudio.A_();
        return ch[0]!.subarray(a * sr, b * sr).reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
      },
      [from, to] as const,
    );
  // The spans keep clear of 3600 s, where the tone begins, because a lossy codec can blur a sharp
  // start.
  expect(await loudest(0, 3599.5)).toBeLessThan(0.01);
  expect(await loudest(3600.2, 3600.5)).toBeGreaterThan(0.05);
  expect(await loudest(3609.2, 3609.5)).toBeGreaterThan(0.05);
});
