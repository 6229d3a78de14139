/*
 * Runs the editor in Firefox through a page class of its own and checks what comes out: exported
 * films, a screen recording and a mixdown. The work is done inside the page through the editor's
 * global functions, and the results come back as plain numbers. Films are written to disk and
 * judged by other programs, so a file that merely pleases the browser does not pass. Each test
 * closes its page in a `finally`, even if an expectation fails.
 */
import { spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { expect, test } from '@playwright/test';
import { decode, pictures, probe } from './kit';
import { FirefoxPage } from './kit/firefox';

interface Hook {
  VX: { v1: { out: number }[] };
  vExportRun(options: object): Promise<Blob | null>;
}

declare const __velmoran: Hook;
declare const __velmoranPlus: { vRecord(): void };
declare const __velmoranAudio: {
  arrive(view: string): Promise<void>;
  mxAdd(ch: Float32Array[], sr: number): Promise<{ fx: object; offset: number }>;
  mxMixdown(): Promise<Float32Array[]>;
};
declare const __velmoranAI: { vImport(files: File[]): Promise<void> };

/** BT.601 and BT.709, which browsers mix up, lie far apart here. */
const GREEN = [48, 195, 51];

test('in Firefox, a photo with sound becomes a video that others open, in its own colours', async ({
  baseURL,
}, info) => {
  const page = await FirefoxPage.open(`${baseURL}/#video`);
  try {
    await page.evaluate(async (colour) => {
      await __velmoranAudio.arrive('video');
      const canvas = new OffscreenCanvas(640, 360);
      const surface = canvas.getContext('2d')!;
      surface.fillStyle = `rgb(${colour})`;
      // One flat colour makes the check independent of where exactly a pixel is read after
      // scaling.
      surface.fillRect(0, 0, 640, 360);
      // A second of a low tone as 8-bit samples.
      const tone = Uint8Array.from({ length: 8000 }, (_, i) => 128 + 60 * Math.sin(i / 4));
      // Eleven 32-bit words make the 44 bytes in front of the samples. The length of the tone is
      // in there twice, as 8000 and as 8036 = 8000 + 36, so both must change with it.
      const header = new Uint32Array([
        ...[0x46464952, 8036, 0x45564157, 0x20746d66, 16, 0x10001, 8000, 8000, 0x80001],
        ...[0x61746164, 8000],
      ]);
      await __velmoranAI.vImport([
        new File([await canvas.convertToBlob()], 'green.png', { type: 'image/png' }),
        new File([header, tone], 'tone.wav', { type: 'audio/wav' }),
      ]);
      // The photo is cut to one second, as long as the tone.
      __velmoran.VX.v1[0]!.out = 1;
    }, GREEN);
    for (const container of ['mp4', 'webm']) {
      const film = await page.evaluate(async (wanted) => {
        const options = { name: 'Film', res: '480', fps: 25, container: wanted, returnBlob: true };
        const file = (await __velmoran.vExportRun(options))!;
        // What `evaluate` returns is serialised, so the bytes travel as an ordinary array of
        // numbers.
        return Array.from(new Uint8Array(await file.arrayBuffer()));
      }, container);
      const file = info.outputPath(`film.${container}`);
      writeFileSync(file, Uint8Array.from(film));
      expect(probe(file).streams.map(({ codec_type }) => codec_type)).toEqual(['video', 'audio']);
      // ffmpeg decodes the whole film and throws the result away. At this log level it prints
      // errors alone, so empty output means that it read the file without complaint.
      const read = spawnSync('ffmpeg', ['-v', 'error', '-i', file, '-f', 'null', '-'], { encoding: 'utf8' });
      expect(read.stderr).toBe('');
      const [sound] = decode(file, 1, 8000);
      expect(Math.max(...sound!)).toBeGreaterThan(0.1);
      // At its own size: whatever makes pictures smaller may forget how their colours are counted.
      const middle = 3 * (240 * 854 + 427);
      const colour = [...pictures(file, 854, 480).subarray(middle, middle + 3)];
      const off = colour.map((value, i) => Math.abs(value - GREEN[i]!));
      expect(Math.max(...off), `${container}: ${colour}`).toBeLessThan(8);
    }
  } finally {
    await page.close();
  }
});

test('in Firefox, a screen without sound is recorded', async ({ baseURL }) => {
  const page = await FirefoxPage.open(`${baseURL}/#video`);
  try {
    const film = await page.evaluate(async () => {
      await __velmoranAudio.arrive('video');
      const canvas = document.createElement('canvas');
      const surface = canvas.getContext('2d')!;
      // A canvas stream delivers a new frame when something is drawn, so the picture has to keep
      // changing.
      setInterval(() => surface.fillRect(Math.random() * 300, 0, 9, 99), 50);
      // Replaces the browser's question about which screen to share, which a test could not
      // answer. The stream carries no audio track.
      navigator.mediaDevices.getDisplayMedia = async () => canvas.captureStream();
      // Looks every 100 ms until there is something truthy. It has no limit of its own; the test's
      // timeout ends a wait in vain.
      const until = async <T>(look: () => T | null | undefined | false) => {
        for (;;) {
          const found = look();
          if (found) return found;
          await new Promise((resolve) => setTimeout(resolve, 100));
        }
      };
      __velmoranPlus.vRecord();
      const source = await until(() => document.querySelector<HTMLSelectElement>('#rcSrc'));
      source.value = 'screen';
      // Setting `value` from code fires no event, so the dialog has to be told.
      source.dispatchEvent(new Event('change'));
      document.getElementById('rcMic')!.click();
      const offersSound = document.getElementById('rcSys') !== null;
      document.querySelector<HTMLElement>('.mfoot .primary')!.click();
      // Stopping right away could leave nothing to import. The count ends in "02" first, while
      // just half a second is demanded below.
      await until(() => document.getElementById('rcCount')?.textContent?.endsWith('02'));
      document.getElementById('rcStop')!.click();
      await until(() => __velmoran.VX.v1.length > 0);
      return { offersSound, seconds: __velmoran.VX.v1[0]!.out };
    });
    expect(film.offersSound).toBe(false);
    expect(film.seconds).toBeGreaterThan(0.5);
  } finally {
    await page.close();
  }
});

test('in Firefox, a track with a compressor is as loud at its beginning and end as in the middle', async ({
  baseURL,
}) => {
  const page = await FirefoxPage.open(`${baseURL}/#mix`);
  try {
    const levels = await page.evaluate(async () => {
      await __velmoranAudio.arrive('mix');
      const rate = 44_100;
      // A period of 100 samples is 441 Hz. With a peak of 0.2 the level is about -17 dB before the
      // compressor.
      const tone = Float32Array.from({ length: rate }, (_, i) => 0.2 * Math.sin((2 * Math.PI * i) / 100));
      // The second clip starts at two seconds, after a second of silence, so the compressor is
      // also tested when it sets in again.
      for (const offset of [0, 2 * rate]) {
        const track = await __velmoranAudio.mxAdd([tone], rate);
        Object.assign(track, { offset, fx: { comp: 0.1 } });
      }
      const [mixed] = await __velmoranAudio.mxMixdown();
      return [0, 2].map((start) =>
        // Each clip fades for 10 ms at both ends.
        [0, 0.99, 0.01, 0.98, 0.5].map((from) => {
          const part = mixed!.subarray((start + from) * rate, (start + from + 0.01) * rate);
          return 10 * Math.log10(part.reduce((sum, sample) => sum + sample * sample, 0) / part.length);
        }),
      );
    });
    for (const [fadeIn, fadeOut, first, last, middle] of levels) {
      // Silence would be as loud everywhere.
      expect(middle).toBeGreaterThan(-30);
      // Zero digits allow a difference of less than half a dB.
      expect(fadeOut).toBeCloseTo(fadeIn!, 0);
      expect(first).toBeCloseTo(middle!, 0);
      expect(last).toBeCloseTo(middle!, 0);
    }
  } finally {
    await page.close();
  }
});
