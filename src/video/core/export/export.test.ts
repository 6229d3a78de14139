// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { compose, drawClip } from '../operations';
import { toastText, useEmptyProject } from '../test-kit';
import type { MediaRecord } from '../types';
import { normItem, VX } from '../vx';
import { describeFile } from './dialog';
import { PictureEncoder } from './picture-encoder';
import { progressText } from './progress-text';
import { runExport } from './run';
import { isUntouched } from './untouched';

useEmptyProject();

test('progress tells the time that is left once it can', () => {
  expect(progressText(0.02, 1)).toBe('2%');
  expect(progressText(0.25, 10)).toBe('25% · about 30 s left');
  expect(progressText(0.1, 60, 'Clip 2')).toBe('Clip 2 · 10% · about 9 min left');
  expect(progressText(1, 60)).toBe('100%');
});

test('an encoder that fails at the very end says why', async () => {
  class FailingEncoder {
    state = 'configured';
    constructor(private readonly init: VideoEncoderInit) {}
    configure() {}
    flush() {
      const broken = Promise.reject(new DOMException('Aborted due to close()', 'AbortError'));
      this.init.error(new DOMException('The card is busy.', 'EncodingError'));
      return broken;
    }
  }
  vi.stubGlobal('VideoEncoder', FailingEncoder);
  const encoder = new PictureEncoder({ codec: 'vp8', width: 64, height: 36 }, () => {});
  await expect(encoder.finish()).rejects.toThrow('The card is busy.');
  vi.unstubAllGlobals();
});

test('a browser that encodes no video says so and gives the page back', async () => {
  expect(await runExport({ name: 'Film', res: '720', fps: 30 })).toBeNull();
  expect(toastText()).toContain('This browser cannot export video.');
  expect(document.querySelector('[aria-busy]')).toBeNull();
});

test('a film that is only cut goes out undrawn, unless its levels change', () => {
  const film = { id: 1, kind: 'video', width: 1280, height: 720 } as MediaRecord;
  const clip = (id: number, more = {}) => normItem({ id, mediaId: 1, in: id, out: id + 1, ...more }, 'v1');
  const project = { ...VX, media: new Map([[1, film]]), v1: [clip(2), clip(5, { speed: 2 })] };
  compose.provide(() => {});
  drawClip.provide(() => {});
  expect(isUntouched(project, 1280, 720)).toBe(true);
  expect(isUntouched({ ...project, legal: true }, 1280, 720)).toBe(false);
  expect(isUntouched({ ...project, v1: [clip(2, { flipH: true })] }, 1280, 720)).toBe(false);
});

test('the estimate follows size, rate, quality and range', () => {
  VX.texts = [normItem({ id: 1, text: 'a', start: 0, dur: 60 }, 'text')];
  VX.inPt = 10;
  const settings = { res: '1080', fps: 30, q: 'high', range: false } as const;
  expect(describeFile(settings)).toBe('1920 × 1080 · 30 fps · 1:00 · about 50 MB');
  expect(describeFile({ ...settings, res: '480', q: 'std', range: true })).toMatch(
    /^854 × 480 · 30 fps · 0:50 · about 6\.\d MB$/,
  );
  // Nothing is left there.
  VX.inPt = 70;
  expect(describeFile({ ...settings, range: true })).toContain('· 1:00 ·');
});
