// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { VIEW_SECTIONS } from './current-view';

test('each route stops the players that don’t belong, whatever another one does', async () => {
  // Tables of its own, which no other test has filled.
  vi.resetModules();
  const { applyRoute } = await import('./router');
  const { players, views } = await import('./views');
  document.body.innerHTML = `<main>${Object.values(VIEW_SECTIONS)
    .map((id) => `<section id="${id}"></section>`)
    .join('')}</main>`;
  const stopped: string[] = [];
  const entered = vi.fn();
  // This one stays in no view, so each of the three routes stops it and leaves one rejection. It
  // comes first, so the others are stopped only if its fault doesn't end the loop.
  players.add(
    { id: 'broken', staysIn: () => false, stop: () => Promise.reject('cancel') as never },
    {
      id: 'metro',
      staysIn: (view) => ['music', 'beats', 'keys', 'metro', 'tuner'].includes(view),
      stop: () => stopped.push('metro'),
    },
    { id: 'beats', staysIn: (view) => view === 'beats', stop: () => stopped.push('beats') },
  );
  views.add({ id: 'metro', enter: entered });
  const unhandled = vi.fn();
  process.on('unhandledRejection', unhandled);
  // Players are stopped in the order they were added: home suits neither, so metro goes before
  // beats.
  for (const [view, expected] of [
    ['beats', []],
    ['metro', ['beats']],
    ['home', ['metro', 'beats']],
  ] as const) {
    // startRouter hasn't run here, so the route is applied by hand; each stop is called before
    // applyRoute returns.
    location.hash = view;
    stopped.length = 0;
    applyRoute();
    expect(stopped, view).toEqual(expected);
  }
  // Only the second route enters metro.
  expect(entered).toHaveBeenCalledOnce();
  // The fault itself is not hidden.
  await vi.waitFor(() => expect(unhandled).toHaveBeenCalledTimes(3), { timeout: 30_000 });
  process.off('unhandledRejection', unhandled);
});
