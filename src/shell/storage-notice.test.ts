// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { query } from '../base';

test('a full storage is told apart from a blocked one, once in five minutes, with a way to make room', async () => {
  // A copy of its own, since operations can be provided only once.
  vi.resetModules();
  const { showStorageProblem, vProjects } = await import('./storage-notice');
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
  // Reads the message and empties it, so an empty answer next time proves that no new notice was
  // shown.
  const told = () => {
    const text = query('#toastMsg')?.textContent ?? '';
    (query('#toastMsg') as HTMLElement).textContent = '';
    return text.slice(0, 32);
  };
  showStorageProblem(new DOMException('x', 'QuotaExceededError'));
  // Nothing has provided `vProjects` yet, so the notice comes without its button.
  expect([told(), query('#toastAct')?.hidden]).toEqual(["Your browser's storage is full, ", true]);
  vi.advanceTimersByTime(120_000);
  showStorageProblem(new Error('quota'));
  expect(told()).toBe('');
  // Now 120,000 + 240,000 = 360,000 ms have passed since the first notice, beyond the pause of
  // 300,000. The silenced call at 120,000 must not restart the pause, or only 240,000 would count
  // and this notice would be missing.
  vi.advanceTimersByTime(240_000);
  vProjects.provide(async () => {});
  showStorageProblem(new DOMException('x', 'InvalidStateError'));
  expect([told(), query('#toastAct')?.textContent]).toEqual(["Your work can't be kept in this ", 'Projects']);
  vi.useRealTimers();
});
