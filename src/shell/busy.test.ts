// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { withBusy } from './busy';

it('asks before the page is closed on work that can be cancelled, and not afterwards', async () => {
  const mayLeave = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const whileWorking = (cancellable: boolean) => withBusy('Exporting', async () => mayLeave(), { cancellable });
  expect(await whileWorking(true)).toBe(false);
  expect(mayLeave()).toBe(true);
  expect(await whileWorking(false)).toBe(true);
});
