import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { Channels } from '../../dsp';
import { changeOf, spliceAudio } from '../clip';
import { commitEdit } from '../operations';
import { A } from '../state';
import { atrRemoveFillers } from './cut';
import { renderTranscriptPanel } from './operations';
import { ATR, isStale } from './state';

vi.mock('../../../shell', async (original) => ({
  ...(await original<typeof import('../../../shell')>()),
  showToast: vi.fn(),
}));

afterEach(() => {
  Object.assign(A, { ch: null, sr: 44_100, len: 0 });
  ATR.words = ATR.ch = null;
});

const um = { w: 'um', s: 1, e: 1.5 };
const yes = { w: 'yes', s: 1.5, e: 2 };

const show = (ch: Channels) => Object.assign(A, { ch, sr: 1000, len: ch[0]!.length });

beforeAll(() => {
  renderTranscriptPanel.provide(() => {});
  commitEdit.provide(show);
});

it('words that are out of place stay marked as such when some are cut', async () => {
  show([new Float32Array(5000)]);
  ATR.ch = [new Float32Array(6000)];
  ATR.words = [um, yes];
  await atrRemoveFillers();
  expect(A.len).toBeLessThan(5000);
  expect(isStale()).toBe(true);
});

it('all that a cut changes is known, so that its step keeps no more', async () => {
  const before = [Float32Array.from({ length: 5000 }, (_, i) => i + 1)];
  show(before);
  ATR.words = [um, yes, { ...um, s: 3, e: 3.4 }];
  await atrRemoveFillers();
  const { a, b, n } = changeOf(A.ch!)!;
  expect(b - a).toBeLessThan(2700);
  const undone = await spliceAudio(a, a + n, [before[0]!.subarray(a, b)]);
  expect(undone).toEqual(before);
});

it('pressed twice, the button cuts its words once and nothing of what has moved up to their place', async () => {
  const ch = [new Float32Array(5000)];
  show(ch);
  ATR.ch = ch;
  ATR.words = [um, yes];
  await Promise.all([atrRemoveFillers(), atrRemoveFillers()]);
  expect(A.len).toBe(5000 - 560);
  expect(ATR.words.map(({ w }) => w)).toEqual(['yes']);
});
