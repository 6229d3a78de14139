/*
 * Drives the window rules through a hand-made remote control: events are fired by calling the
 * registered listeners directly, and the commands that come back are recorded. One main window and
 * three later arrivals run in sequence, because each step relies on the address the earlier ones
 * left behind or used up.
 */
import { expect, test, vi } from 'vitest';
import type { Params, RemoteControl } from './cdp';
import { Windows } from './windows';

const RESUME = 'Runtime.runIfWaitingForDebugger';

test('a window goes on at once, and is judged by its own address, whatever the browser has blocked before', async () => {
  const listeners = new Map<string, (params: Params, session: string) => void>();
  const closed: string[] = [];
  const sent: string[] = [];
  const control = {
    on: (event: string, listener: (params: Params, session: string) => void) => listeners.set(event, listener),
    async send(method: string, { targetId }: Params = {}, session = '') {
      if (method === 'Target.closeTarget') closed.push(targetId);
      // Only the popup's commands are recorded, and all but the resume stay pending. Code that
      // awaited one of them before resuming would never get to `RESUME`.
      if (session !== 'session of popup') return {};
      sent.push(method);
      // A page that waits to go on may answer nothing else.
      return method === RESUME ? {} : new Promise(() => {});
    },
  } as unknown as RemoteControl;
  const openExternal = vi.fn();
  const menu = { columns: [], actions: [] };
  const mainClosed = vi.fn();
  const tools = { channels: {} as never, menu, openExternal, mainClosed, choose() {} };
  const windows = new Windows(control, tools);
  const arrive = (targetId: string, openerId?: string) =>
    listeners.get('Target.attachedToTarget')?.(
      {
        sessionId: `session of ${targetId}`,
        targetInfo: { type: 'page', targetId, openerId },
        waitingForDebugger: openerId !== undefined,
      },
      '',
    );
  const ask = (url: string, targetId: string) =>
    listeners.get('Page.windowOpen')?.({ url }, `session of ${targetId}`);

  arrive('main');
  await windows.main;
  ask('https://example.com/blocked', 'main');
  // Replaces the blocked address, so the popup is judged by this one.
  ask('https://www.tiktok.com/sign-in', 'main');
  arrive('popup', 'main');
  expect(sent.slice(-2)).toEqual(['Page.addScriptToEvaluateOnNewDocument', RESUME]);
  ask('https://example.com/terms', 'popup');
  arrive('terms', 'popup');
  // Nobody has asked for it.
  arrive('another', 'main');
  // `terms` was asked for by a popup and goes to the user's browser. `another` finds no address,
  // since the popup's arrival used it up, so it is closed and nothing opens outside.
  expect(closed).toEqual(['terms', 'another']);
  expect(openExternal.mock.calls).toEqual([['https://example.com/terms']]);

  const leave = (sessionId: string) => listeners.get('Target.detachedFromTarget')?.({ sessionId }, '');
  leave('session of popup');
  expect(mainClosed).not.toHaveBeenCalled();
  leave('session of main');
  expect(mainClosed).toHaveBeenCalledOnce();
});
