// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { keepRange, replaceRange } from './edit';
import { commitEdit } from './operations';
import { A } from './state';

test('an edit that is ready when another clip is open leaves that as it is, and says so', async () => {
  document.body.innerHTML = '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
  const committed = vi.fn();
  commitEdit.provide(committed);
  const clip = [new Float32Array(100)];
  const edits = [
    () => replaceRange(clip, { a: 10, b: 20 }, null, 'Delete'),
    () => keepRange(clip, 10, 20, 'Trim'),
  ];
  for (const edit of edits) {
    // The round before left another array in `A.ch`, so the clip is opened again for each edit.
    Object.assign(A, { ch: clip, len: 100, sr: 1000 });
    // Not awaited yet: the edit has to be waiting for its copy while the clip is exchanged.
    const isDone = edit();
    // As long as the first and just as silent, but another array: what counts is identity, not
    // content.
    A.ch = [new Float32Array(100)];
    expect(await isDone).toBe(false);
    expect(document.getElementById('toastMsg')?.textContent).toContain('changed meanwhile');
  }
  expect(committed).not.toHaveBeenCalled();
});
