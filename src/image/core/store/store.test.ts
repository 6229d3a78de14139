// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { Store } from '../../../shell';
import { editLive, endLiveEdit } from '../history/live-edit';
import {
  imDraw,
  imSaveNow,
  refreshHeader,
  renderLeftPanel,
  renderRightPanel,
  scheduleDesignSave,
  showDesignEditor,
} from '../operations';
import { imSyncPage } from '../page-list';
import { IM } from '../state';
import { recordParts } from '../tables/files';
import type { SavedDesign } from '../types';
import { beginDesign, openSavedDesign, putFinishedDesign } from './open';
import { designAutosave, keeper, saveDesign } from './save';

/**
 * Hooks for drawing do nothing here, while the two for saving lead to the real code, so edits can
 * reach the store as they would in the editor.
 */
const nothing = () => {};
for (const draw of [imDraw, refreshHeader, renderLeftPanel, renderRightPanel, showDesignEditor]) {
  draw.provide(nothing);
}
scheduleDesignSave.provide(designAutosave.soon);
imSaveNow.provide(saveDesign);

/**
 * What the store holds, by key. It isn't emptied between tests, so each one looks up its records
 * by the id of a design that it has begun.
 */
const records = new Map<string, unknown>();

beforeEach(() => {
  document.body.innerHTML = '<div id="imEditor"><div id="imStage"><canvas id="imCanvas"></canvas></div></div>';
  // Any method read from it can be called, and any field can be set. Without the `true`, an
  // assignment would throw, as modules run in strict mode.
  const context = new Proxy({}, { get: () => nothing, set: () => true });
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never);
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/jpeg,');
  // Copied on the way out as on the way in: otherwise a later edit to the open document would
  // change the stored one too, and the tests would pass without a save.
  vi.spyOn(Store, 'get').mockImplementation(async (key) => structuredClone(records.get(key)));
  vi.spyOn(Store, 'put').mockImplementation(async (key, value) => {
    records.set(key, structuredClone(value));
    return key;
  });
  // The work starts at once and no lock makes it wait, so overlapping saves have to find their
  // order by themselves.
  vi.stubGlobal('navigator', { locks: { request: (_: string, work: () => unknown) => work() } });
});

const paint = (colour: string) =>
  editLive((doc) => {
    doc.bg = colour;
  });
/** Of the open design. */
const storedColour = () => (records.get(`iproj:${IM.pid}`) as SavedDesign).doc.pages![0]!.bg;

/** Answers one call of the store only when it is told to. */
function hold(call: 'get' | 'put'): { isAsked: () => boolean; goOn: () => void } {
  let isAsked = false;
  let goOn = nothing;
  // The executor runs at once, so `goOn` is already the real resolver when it is returned below.
  const told = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // Holds for the next call alone; later ones get the usual store again. A held "get" reads the
  // record only after `goOn`, and a held "put" answers its key without writing anything.
  vi.mocked(Store[call]).mockImplementationOnce(async (key: string) => {
    isAsked = true;
    await told;
    return (call === 'get' ? structuredClone(records.get(key)) : key) as string;
  });
  return { isAsked: () => isAsked, goOn };
}

test('what is undone after a save that had to wait is stored, too', async () => {
  await beginDesign(100, 100);
  const store = hold('put');
  paint('#111111');
  const first = saveDesign();
  await vi.waitUntil(store.isAsked);
  // The first save is still waiting with '#111111'. The second is asked for at '#222222', but
  // '#333333' is there before it can go on, and that is what must be stored.
  paint('#222222');
  const second = saveDesign();
  paint('#333333');
  store.goOn();
  await Promise.all([first, second]);
  expect(storedColour()).toBe('#333333');
  // Back to the colour of the moment when the second save was asked for. If that counted as
  // stored, this save would find nothing to do and '#333333' would stay.
  paint('#222222');
  await saveDesign();
  expect(storedColour()).toBe('#222222');
});

test('edits that came too late for the store are written once their design is open again', async () => {
  await beginDesign(100, 100);
  const { pid } = IM;
  const key = `iproj:${pid}`;
  // Stays as it is now, because a later put replaces the entry in the map and doesn't change this
  // object.
  const record = records.get(key) as SavedDesign & { version: string };
  paint('#222222');
  imSyncPage();
  const edits = { doc: structuredClone(IM.doc) };
  await beginDesign(100, 100);
  // As if the page had closed instead.
  records.set(key, record);
  // The edits name the version of the record that they follow, which is why the old record has to
  // be back in place first.
  localStorage.setItem(`velmoran.last.iproj.${pid}`, JSON.stringify({ versions: [record.version], edits }));
  expect(await openSavedDesign(pid!)).toBe(true);
  // Opening alone writes nothing: the record still has its first colour until the next save.
  expect(storedColour()).toBe('#ffffff');
  await saveDesign();
  expect(storedColour()).toBe('#222222');
});

test('what another room keeps with a design belongs to its last moment, too', async () => {
  const opened = vi.fn();
  recordParts.add({ id: 'colour', keep: () => IM.doc!.bg, opened });
  keeper.listen();
  await beginDesign(100, 100);
  await saveDesign();
  const key = `iproj:${IM.pid}`;
  const record = records.get(key);
  paint('#222222');
  designAutosave.soon();
  window.dispatchEvent(new Event('beforeunload'));
  // Read before the save below, so that exactly what the unload left can be put back afterwards.
  const lastMoment = localStorage.getItem(`velmoran.last.${key.replace(':', '.')}`)!;
  await saveDesign();
  // As if the page had closed before that was through.
  records.set(key, record);
  localStorage.setItem(`velmoran.last.${key.replace(':', '.')}`, lastMoment);
  await openSavedDesign(IM.pid!);
  // The record that was put back is older than the paint, so this colour can only come from the
  // last moment.
  expect(opened).toHaveBeenLastCalledWith('#222222');
});

test('what was begun while another design came is left with the old one', async () => {
  await beginDesign(100, 100);
  const { pid } = IM;
  await beginDesign(200, 200);
  const store = hold('get');
  const opening = openSavedDesign(pid!);
  await vi.waitUntil(store.isAsked);
  paint('#111111');
  // Both this and the paint belong to the 200 by 200 design, which is still open while the record
  // of the other is awaited.
  IM.crop = { x: 0, y: 0, w: 200, h: 200 };
  store.goOn();
  expect(await opening).toBe(true);
  // Were the paint's live edit still pending, ending it now would leave an undo step in the design
  // that has just come.
  endLiveEdit();
  expect(IM.doc!.w).toBe(100);
  expect(IM.undo).toEqual([]);
  expect(IM.crop).toBeNull();
});

test('a finished design takes the place of the open one, which is kept, and belongs to nobody else', async () => {
  await beginDesign(100, 100);
  const { pid } = IM;
  paint('#123456');
  const made = {
    ...structuredClone(IM.doc!),
    name: 'Shared',
    bg: '#654321',
    room: 'r'.repeat(20),
    pages: undefined,
  };
  expect(await putFinishedDesign(made, {})).toBe(true);
  expect([IM.doc!.name, IM.doc!.room, storedColour()]).toEqual(['Shared', undefined, '#654321']);
  expect(IM.pid).not.toBe(pid);
  // No save was asked for after '#123456' was painted, so the exchange itself must have stored it.
  const kept = records.get(`iproj:${pid}`) as SavedDesign;
  expect(kept.doc.pages![0]!.bg).toBe('#123456');
});
