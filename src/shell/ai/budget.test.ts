/*
 * Checks when a used-up share opens a dialog, with `askAi`, `noteAiLimit` and the installed notice
 * working together on a faked dialog, clock and `fetch`. `AI_BUDGET` is shared by the whole module
 * and isn't reset between tests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openDialog } from '../dialog';
import { askAi } from './ask-ai';
import { AI_BUDGET, withoutAiNotice } from './budget';
import { installLimitNotice } from './limit-notice';

/**
 * `vi.mock` is moved above the imports, so what it hands out has to be hoisted too.
 */
const shown = vi.hoisted(() => ({ openDialog: vi.fn() }));
vi.mock('../dialog', () => shown);

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 4, 6, 20) });
  vi.stubGlobal('fetch', async () =>
    Response.json({ error: 'budget', scope: 'all', resetAt: '2026-05-07' }, { status: 429 }),
  );
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('that today’s AI is used up is said once, and not over what tells it by itself', async () => {
  installLimitNotice();
  // The refusal is still remembered in `state`; only the notice is held back.
  await withoutAiNotice(() => askAi('text', {}));
  expect(AI_BUDGET.state).toEqual({ left: 0, mine: 0, resetAt: '2026-05-07' });
  expect(openDialog).not.toHaveBeenCalled();
  const answers = await Promise.all([askAi('text', {}), askAi('text', {})]);
  expect(openDialog).toHaveBeenCalledTimes(1);
  // The body can still be read because `noteAiLimit` reads a clone.
  expect(await answers[0].json()).toMatchObject({ error: 'budget' });
  // Exactly 4000 ms is enough, as only a shorter gap is suppressed.
  vi.advanceTimersByTime(4000);
  await askAi('text', {});
  expect(openDialog).toHaveBeenCalledTimes(2);
});

test('a refusal that the account’s dialogs have dealt with is a cancel', async () => {
  // `settled` is asked before `noteAiLimit`, so this 429 ends as a cancel.
  vi.stubGlobal('__account', { me: () => null, settled: () => true });
  await expect(askAi('text', {})).rejects.toMatchObject({ code: 'cancel' });
});
