// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { closeDialog } from '../../../shell';
import { type MainClip, VX, vUndo } from '../../core';
import { useEmptyProject } from '../../core/test-kit';
import { chapterList, chapterText, chapterWarning } from './chapters';
import { vChapters } from './chapters-dialog';
import { describeGif, gifDelay } from './gif';
import { fitText, shadeColour } from './thumbnail/draw';

useEmptyProject();

function lasting(seconds: number): void {
  // One clip from 0 at normal speed, so the project lasts exactly this long.
  VX.v1 = [{ id: 1, mediaId: 1, in: 0, out: seconds, speed: 1 } as MainClip];
}

it.each([10, 12, 15, 20])('a GIF of %i frames a second keeps the pace of its film', (fps) => {
  // Three seconds of frames must add up to 300 hundredths, with delays that differ by one at most.
  const delays = Array.from({ length: 3 * fps }, (_, k) => gifDelay(k, fps));
  expect(delays.reduce((sum, delay) => sum + delay)).toBe(300);
  expect(Math.max(...delays) - Math.min(...delays)).toBeLessThan(2);
});

it('tells how long and large a GIF will be', () => {
  lasting(30);
  const options = { w: 480, fps: 12 };
  expect(describeGif(options)).toBe(
    '0:30.0 · about 16 MB · GIFs over 15 s get large; a short range works best',
  );
  // With only an out point set, the range runs from the start to 10 seconds.
  Object.assign(VX, { outPt: 10 });
  expect(describeGif({ ...options, range: true })).toBe('0:10.0 · about 5.2 MB');
});

it('chapters begin at markers, and are named by the user, by what is said, or by their number', () => {
  lasting(3800);
  // Four chapters come of these six: 0.3 is too near the start, 3799.5 too near the end, 12.5
  // counts once, and 0 is added.
  VX.markers = [0.3, 12.5, 12.5, 65, 3725.7, 3799.5];
  VX.chapters = { '65.00': 'Cake', '12.50': '' };
  // The first word starts at 12.46, just before the marker at 12.5, and still belongs to that
  // chapter. The empty name for 12.50 counts as none. No word follows 3725.7, so that chapter gets
  // its number.
  VX.trans = {
    1: 'so, we begin. with the very first step'.split(' ').map((w, i) => ({ w, s: 12.46 + i, e: 13 + i })),
  };
  const chapters = chapterList();
  expect(chapterText(chapters)).toBe(
    '0:00 So we begin with the very\n0:12 So we begin with the very\n1:05 Cake\n1:02:05 Chapter 4',
  );
  VX.trans = {};
  expect(chapterText(chapterList())).toContain('0:00 Intro\n0:12 Chapter 2');
  expect(chapterWarning(chapters)).toBe('');
  // From 12 to 20 are only 8 seconds.
  VX.markers = [12, 20];
  expect(chapterWarning(chapterList())).toContain('at least 10 seconds');
  // Together with the start this makes two chapters.
  VX.markers = [12];
  expect(chapterWarning(chapterList())).toContain('at least 3 chapters');
});

it('titles shrink until they fit into three lines, and no further than can be read', () => {
  const pen = {
    font: '',
    // Each letter is as wide as the font size: at 100, "ONE" takes 300 of the 600, but "ONE TWO"
    // would take 700.
    measureText(text: string) {
      return { width: text.length * Number.parseInt(this.font, 10) } as TextMetrics;
    },
  };
  const fitted = (text: string) => fitText(pen, text, 100, 600, (size) => `${size}px`);
  expect(fitted('one two')).toEqual({ size: 100, lines: ['ONE', 'TWO'] });
  // At 44 the longest line has 13 letters and is 572 wide.
  expect(fitted('one two three four five six seven')).toEqual({
    size: 44,
    lines: ['ONE TWO THREE', 'FOUR FIVE SIX', 'SEVEN'],
  });
  // Ninety letters without a space don't fit even at 20, where shrinking stops.
  expect(fitted('x'.repeat(90)).size).toBe(20);
});

it('colours are shaded within what they can be', () => {
  // Each channel is multiplied by 1 plus the amount: 255 × 0.55 gives 140, and 255 × 1.5 is held
  // at 255.
  expect([shadeColour('#ffd23f', -0.45), shadeColour('#ff8000', 0.5)]).toEqual([
    'rgb(140,116,35)',
    'rgb(255,192,0)',
  ]);
});

it('names typed for chapters are one step to undo', () => {
  lasting(60);
  VX.markers = [20, 40];
  vChapters();
  const fields = [...document.querySelectorAll<HTMLInputElement>('#chList input')];
  // The third field is left alone, so no name may be kept for it.
  for (const [i, name] of ['Start', 'Middle'].entries()) {
    fields[i]!.value = name;
    fields[i]!.dispatchEvent(new Event('input'));
  }
  closeDialog();
  // Two fields were typed in, yet closing leaves a single undo step.
  expect([VX.chapters, VX.undo.length]).toEqual([{ '0.00': 'Start', '20.00': 'Middle' }, 1]);
  vUndo();
  expect(VX.chapters).toEqual({});
});
