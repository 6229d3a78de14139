// @vitest-environment happy-dom
import { html } from 'lit-html';
import { beforeEach, expect, test, vi } from 'vitest';
import { VIEW_SECTIONS } from './current-view';

// Tables and routes of its own, which no other test has filled.
let shell: typeof import('./router') & typeof import('./views') & typeof import('./wing');

beforeEach(async () => {
  // It is asked what AI it has.
  vi.stubGlobal('fetch', async () => Response.json({}));
  // Makes the imports below run their modules again, so each test starts with empty tables.
  // Imported after one reset, the three share the same `views` table.
  vi.resetModules();
  shell = { ...(await import('./router')), ...(await import('./views')), ...(await import('./wing')) };
  document.body.innerHTML = `<main>${Object.values(VIEW_SECTIONS)
    .map((id) => `<section id="${id}"></section>`)
    .join('')}</main><div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>`;
  // A test before this one may have left the page elsewhere; the way back is told a little later.
  if (location.hash) {
    // Listens before the hash is changed and waits for the event, so that it has passed before the
    // router starts.
    const told = new Promise((resolve) => addEventListener('hashchange', resolve, { once: true }));
    location.hash = '';
    await told;
  }
  shell.startRouter();
});

const section = (id: string) => document.getElementById(`view-${id}`)?.textContent?.trim() ?? '';

test('a wing comes once, with all its views, when the first of them is entered', async () => {
  // Notes the order of calls. The `enter` of `music` also notes what its section shows at that
  // moment, so "enter Songs" proves that the markup was drawn first.
  const steps: string[] = [];
  const load = vi.fn(async () => ({
    install: () => void steps.push('install'),
    views: {
      music: { markup: () => html`Songs`, enter: () => void steps.push(`enter ${section('music')}`) },
      beats: { markup: () => html`Drums`, enter: () => void steps.push('enter beats') },
    },
  }));
  const music = shell.wing(load);
  // Both rows hold the same `music`, which is why entering either view brings the one wing.
  shell.views.add({ id: 'music', wing: music }, { id: 'beats', wing: music });
  shell.fillViews();
  expect(load).not.toHaveBeenCalled();
  await shell.arrive('music');
  // Nobody has been to `beats` yet: the wing draws all its views as soon as it is installed.
  expect(section('beats')).toBe('Drums');
  await shell.arrive('beats');
  // A call once the wing is there must neither load nor install again; the steps below would show
  // a second "install".
  await music();
  expect(steps).toEqual(['install', 'enter Songs', 'enter beats']);
  expect(load).toHaveBeenCalledOnce();
});

test('what others bring to a wing is installed with it, before its view is entered', async () => {
  const steps: string[] = [];
  const note = (step: string) => () => void steps.push(step);
  const music = shell.wing(async () => ({ install: note('wing'), views: { music: { enter: note('enter') } } }));
  // `beats` has a row but not this wing, so the part "drums" below must be left out.
  shell.views.add({ id: 'music', wing: music }, { id: 'beats' });
  shell.wingParts.add(
    {
      id: 'songs',
      wing: 'music',
      // Notes its step only after an await, while "sounds" does so at once. If the parts weren't
      // awaited one after the other, "sounds" would come before "songs".
      load: async () => ({
        async install() {
          await Promise.resolve();
          steps.push('songs');
        },
      }),
    },
    { id: 'sounds', wing: 'music', load: async () => ({ install: note('sounds') }) },
    { id: 'drums', wing: 'beats', load: async () => ({ install: note('drums') }) },
  );
  shell.fillViews();
  // Installs the wing and its parts without entering the view, so no "enter" is among the steps
  // yet.
  await shell.loadView('music');
  expect(steps).toEqual(['wing', 'songs', 'sounds']);
  await shell.arrive('music');
  expect(steps.at(-1)).toBe('enter');
});

test('a wing that can’t be had is told where it would show, and a later try works', async () => {
  // The first failure is for `arrive`, the second for the direct call of `music()`, and the
  // button's try gets the wing.
  const load = vi
    .fn()
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockResolvedValue({ install() {}, views: { music: { markup: () => html`Songs` } } });
  const music = shell.wing(load);
  shell.views.add({ id: 'music', wing: music });
  await expect(shell.arrive('music')).rejects.toThrow('cancel');
  expect(section('music')).toContain('couldn');
  // A tool has no place of its own to say it.
  await expect(music()).rejects.toThrow('cancel');
  expect(document.getElementById('toastMsg')?.textContent).toContain('couldn');
  expect(document.getElementById('toastAct')?.textContent).toBe('Reload');
  // The click returns before the wing has come, so the section is asked until it shows the songs.
  document.querySelector<HTMLButtonElement>('#view-music button')?.click();
  await vi.waitFor(() => expect(section('music')).toBe('Songs'), { timeout: 30_000 });
});

test('an editor whose needs can’t be had says so, and both come at a later try', async () => {
  const load = vi
    .fn()
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockResolvedValue({ install() {}, views: { music: {} } });
  const music = shell.wing(load);
  const beats = shell.wing(async () => ({
    // The wing of `beats` is installed only once `music` is loaded, so the failure of `music`
    // becomes its own. Called quietly, it leaves the telling to the section of `beats`.
    install: () => shell.loadView('music', { quietly: true }),
    views: { beats: { markup: () => html`Drums` } },
  }));
  shell.views.add({ id: 'music', wing: music }, { id: 'beats', wing: beats });
  await expect(shell.arrive('beats')).rejects.toThrow('cancel');
  expect(section('beats')).toContain('couldn');
  // "Drums" is drawn only after `install` has succeeded, so this try has to ask for `music` again,
  // and its second load works.
  document.querySelector<HTMLButtonElement>('#view-beats button')?.click();
  await vi.waitFor(() => expect(section('beats')).toBe('Drums'), { timeout: 30_000 });
});

test('a request that hangs covers the page only as long as somebody waits for it', async () => {
  // Replaced at each load by the function that answers that request. Until it is called, the
  // request hangs.
  let arrive = (_: { name: string }) => {};
  const load = () => new Promise<{ name: string }>((resolve) => (arrive = resolve));
  const { later } = await import('./later');
  const part = later(load);
  const box = () => document.querySelector('.overlay.busy .modal');
  const giveUp = {
    escape: () => box()?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
    cancel: () => box()?.querySelector('button')?.click(),
  };
  // Gives up twice, by Escape and by the button. Each time the waiting call fails with "cancel"
  // and the box is gone by then.
  for (const way of Object.values(giveUp)) {
    const given = part();
    await vi.waitFor(() => expect(box()?.textContent).toContain('Loading…'), { timeout: 30_000 });
    way();
    await expect(given).rejects.toThrow('cancel');
    expect(box()).toBe(null);
  }
  // Answers before `part()` is called again. That call can only get this object from a request
  // already made; a new load would put its own function into `arrive` and never be answered.
  arrive({ name: 'dialog' });
  expect(await part()).toEqual({ name: 'dialog' });
});
