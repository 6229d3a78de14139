// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { isCancel } from '../base';
import { withBusy, withProgress } from './busy';

it('asks before the page is closed on work that can be cancelled, and not afterwards', async () => {
  const mayLeave = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const whileWorking = (cancellable: boolean) => withBusy('Exporting', async () => mayLeave(), { cancellable });
  expect(await whileWorking(true)).toBe(false);
  expect(mayLeave()).toBe(true);
  expect(await whileWorking(false)).toBe(true);
});

it('calls work cancelled that breaks off because of the Cancel button, whatever it says itself', async () => {
  const breakOff = async (_: unknown, signal: AbortSignal) => {
    document.querySelector<HTMLButtonElement>('#vpCancel')?.click();
    throw new Error(signal.aborted ? 'The encoder was closed.' : 'There is no Cancel button.');
  };
  expect(isCancel(await withProgress('Exporting', breakOff).catch((error) => error))).toBe(true);
});
