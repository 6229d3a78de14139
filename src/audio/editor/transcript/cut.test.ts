import { afterEach, expect, it, vi } from 'vitest';
import { commitEdit } from '../operations';
import { A } from '../state';
import { atrRemoveFillers } from './cut';
import { renderTranscriptPanel } from './operations';
import { ATR } from './state';

vi.mock('../../../shell', async (original) => ({
  ...(await original<typeof import('../../../shell')>()),
  showToast: vi.fn(),
}));

afterEach(() => {
  Object.assign(A, { ch: null, sr: 44_100, len: 0 });
  ATR.words = ATR.ch = null;
});

it('pressed twice, the button cuts its words once and nothing of what has moved up to their place', async () => {
  renderTranscriptPanel.provide(() => {});
  commitEdit.provide((ch) => Object.assign(A, { ch, len: ch[0]!.length }));
  const ch = [new Float32Array(5000)];
  Object.assign(A, { ch, sr: 1000, len: 5000 });
  ATR.ch = ch;
  ATR.words = [
    { w: 'um', s: 1, e: 1.5 },
    { w: 'yes', s: 1.5, e: 2 },
  ];
  await Promise.all([atrRemoveFillers(), atrRemoveFillers()]);
  expect(A.len).toBe(5000 - 560);
  expect(ATR.words.map(({ w }) => w)).toEqual(['yes']);
});
