import { expect, test, vi } from 'vitest';
import type { Params, RemoteControl } from './cdp';
import { Windows } from './windows';

test('a window is judged by its own address, whatever the browser has blocked before', async () => {
  const listeners = new Map<string, (params: Params, session: string) => void>();
  const closed: string[] = [];
  const control = {
    on: (event: string, listener: (params: Params, session: string) => void) => listeners.set(event, listener),
    async send(method: string, { targetId }: Params = {}) {
      if (method === 'Target.closeTarget') closed.push(targetId);
      return {};
    },
  } as unknown as RemoteControl;
  const openExternal = vi.fn();
  const menu = { columns: [], actions: [] };
  const windows = new Windows(control, { channels: {} as never, menu, openExternal, choose() {} });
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
  ask('https://www.tiktok.com/sign-in', 'main');
  arrive('popup', 'main');
  ask('https://example.com/terms', 'popup');
  arrive('terms', 'popup');
  // Nobody has asked for it.
  arrive('another', 'main');
  expect(closed).toEqual(['terms', 'another']);
  expect(openExternal.mock.calls).toEqual([['https://example.com/terms']]);
});
