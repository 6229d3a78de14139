/*
 * Checks how the different ends of a test become one line of the run: an answer, an error, the
 * time limit or a question from the editor. The first table covers tests that end by themselves.
 * The other two use a promise that never settles, so that only the limit or the question can end
 * the run.
 */
import { expect, test, vi } from 'vitest';
import { type DialogHandle, openDialog } from '../shell';
import { installQuestions, runTimedTest, type SelfTest } from './timed-test';

const never = () => new Promise<never>(() => {});

// Answers carry the time taken, errors don't. The cut to 300 characters comes after the time is
// added, so the longest answer loses it.
test.each<[string, SelfTest, boolean, RegExp]>([
  ['text alone is good news', async () => 'all fine', true, /^all fine \(\d+ ms\)$/],
  ['nothing to say, too', async () => undefined, true, /^\(\d+ ms\)$/],
  ['a problem', async () => ({ ok: false, msg: 'SILENT' }), false, /^SILENT \(\d+ ms\)$/],
  ['an error', () => Promise.reject(new TypeError('no such codec')), false, /^no such codec$/],
  ['an error without words', () => Promise.reject(new RangeError()), false, /^RangeError$/],
  ['much to say', async () => 'x'.repeat(1000), true, /^x{300}$/],
])('%s', async (name, run, ok, detail) => {
  expect(await runTimedTest(name, run)).toEqual({ ok, name, detail: expect.stringMatching(detail) });
});

// With a limit of 0 the timer fires almost at once.
test('a test that takes too long has failed, and is told to change nothing any more', async () => {
  let signal: AbortSignal | undefined;
  const result = await runTimedTest(
    'endless',
    (given) => {
      signal = given;
      return never();
    },
    0,
  );
  expect(result).toEqual({ ok: false, name: 'endless', detail: 'took too long' });
  expect(signal?.aborted).toBe(true);
});

test('questions are declined and fail the test that brought them; afterwards the user answers again', async () => {
  const close = vi.fn();
  // Has to come before installQuestions, whose extension then receives this dialog from `next` and
  // closes it.
  openDialog.extend('a page', () => () => ({ close }) as unknown as DialogHandle);
  installQuestions();
  const ask = () => openDialog({ title: 'Leave this video?' });
  const result = await runTimedTest('asks', () => {
    ask();
    return never();
  });
  expect(result).toMatchObject({ ok: false, detail: 'the editor asked “Leave this video?”' });
  expect(close).toHaveBeenCalledOnce();
  ask();
  // Dialogs are closed in a microtask, so one turn has to pass before a missing second call proves
  // anything.
  await Promise.resolve();
  expect(close).toHaveBeenCalledOnce();
});
