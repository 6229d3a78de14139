// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { isCancel } from '../base';
import { holdJobUp, withBusy, withProgress } from './busy';

it('asks before the page is closed on work that can be cancelled, and not afterwards', async () => {
  // `dispatchEvent` answers false once a listener has prevented the default, so false here means
  // that the browser would ask.
  const mayLeave = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const whileWorking = (cancellable: boolean) => withBusy('Exporting', async () => mayLeave(), { cancellable });
  expect(await whileWorking(true)).toBe(false);
  // The job's end draws again with no job left, which takes the question back.
  expect(mayLeave()).toBe(true);
  expect(await whileWorking(false)).toBe(true);
});

it('calls work cancelled that breaks off because of the Cancel button, whatever it says itself', async () => {
  const breakOff = async (_: unknown, signal: AbortSignal) => {
    // The click aborts the signal before it returns, so the message below shows whether the button
    // was there.
    document.querySelector<HTMLButtonElement>('#vpCancel')?.click();
    throw new Error(signal.aborted ? 'The encoder was closed.' : 'There is no Cancel button.');
  };
  // `withProgress` throws the signal's reason in place of the encoder's error.
  expect(isCancel(await withProgress('Exporting', breakOff).catch((error) => error))).toBe(true);
});

it('says what a job waits for, with a way round it, and only where somebody can read that', async () => {
  let skipped = 0;
  const wait = () => holdJobUp({ text: 'It goes on in 40 s.', skip: () => skipped++ });
  const told = () => document.querySelector('#vpTxt')?.textContent;
  // No job is open yet, so there is no dialog to say it in.
  expect(wait()).toBe(false);
  await withProgress('Making your video', async ({ set }) => {
    set(0.2, 'Finding footage…');
    expect(wait()).toBe(true);
    // Others go on meanwhile.
    set(0.3, 'Downloading…');
    // The new status is kept but not shown while the job is held up.
    expect(told()).toBe('It goes on in 40 s.');
    // While a job is held up, the way round stands before Cancel, so the first button is `skip`.
    document.querySelector<HTMLButtonElement>('.bfoot button')!.click();
    // Skipping alone doesn't clear the text; only `null` brings the latest status back.
    holdJobUp(null);
    expect([skipped, told()]).toEqual([1, 'Downloading…']);
  });
});
