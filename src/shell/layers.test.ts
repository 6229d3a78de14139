// @vitest-environment happy-dom
import { html } from 'lit-html';
import { beforeEach, expect, test, vi } from 'vitest';
import { query } from '../base';
import { setBusyProgress, showBusy, showProgressModal, withBusy } from './busy';
import { closeDialog, confirmDialog, openDialog } from './dialog';
import { handleGlobalError } from './error-reports';
import { coverPage, isCovered } from './layers';

/**
 * Gives undefined, not null, when nothing matches the selector, so a missing element never equals
 * an expected text.
 */
const text = (selector: string) => query(selector)?.textContent?.trim();
/** `detail` 2: the second half of a double click. */
function press(target: Element | null, detail = 1): void {
  // The pointerdown has to come first: `coverPage` takes a click as a press beside the box only if
  // the pointerdown before it hit the overlay itself.
  target?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  target?.dispatchEvent(new PointerEvent('click', { bubbles: true, detail }));
}
/**
 * Dispatched on the window itself, so listeners on the document or on an element don't get it.
 */
const pressEscape = () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));

// The open layers live in module state that outlasts a test. A dialog left open is closed before
// its page is replaced, and `#open` then has the focus, so that each test can check whether it
// comes back there.
beforeEach(() => {
  closeDialog();
  document.body.innerHTML = '<header></header><main><button id="open">Open</button></main>';
  query('#open')?.focus();
});

test('a job inside a job shows while it runs, then the outer one again, with its Cancel', async () => {
  const stop = vi.fn();
  const outer = showProgressModal('Exporting', stop);
  outer.set(0.25, '25% · about 9 s left');
  await withBusy('Loading instruments', async (job) => {
    // A fraction above 1 is held at the end: 1.7 shows as 100%.
    job.progress(1.7);
    expect([text('#busyTitle'), text('#busyPct'), query('#vpCancel')]).toEqual([
      'Loading instruments',
      '100%',
      null,
    ]);
    // The covered job keeps what it is told without drawing it over the inner one. Its 50% appears
    // once the inner job is done.
    outer.set(0.5, '50%');
    expect(text('#busyTitle')).toBe('Loading instruments');
  });
  expect([text('#busyTitle'), text('#vpTxt')]).toEqual(['Exporting', '50%']);
  // Two presses on Cancel call `stop` once. From then on "Stopping…" stays, even when the job
  // still reports 60%.
  query('#vpCancel')?.click();
  query('#vpCancel')?.click();
  outer.set(0.6, '60%');
  expect([text('#vpTxt'), stop.mock.calls.length]).toEqual(['Stopping…', 1]);
  // A second close must do nothing, since a job may be closed by more than one path.
  outer.close();
  outer.close();
  expect([isCovered(), document.activeElement?.id]).toEqual([false, 'open']);

  const job = showBusy('A');
  // The lower end is held too, so -0.2 shows 0%. 0.005 is half a percent, which rounds up to 1%.
  for (const [fraction, shown] of [
    [-0.2, '0%'],
    [0.005, '1%'],
  ] as const) {
    setBusyProgress(fraction);
    expect(text('#busyPct')).toBe(shown);
  }
  job.close();
  expect(query('.overlay')).toBe(null);
});

test('one dialog at a time, and a stale handle closes no newer one', async () => {
  const gone = vi.fn();
  // `onClose` must run even though nobody closes this dialog by hand: opening the second one ends
  // it.
  const first = openDialog({ title: 'First', onClose: gone });
  const second = openDialog({
    title: '<b>Second</b>',
    body: () => html`<input id="field">`,
    buttons: [{ label: 'Back', cls: 'left', onClick: (close) => close() }],
  });
  expect(gone).toHaveBeenCalledOnce();
  // The handle of a dialog that has been replaced must not touch its successor.
  first.close();
  // The tags come back as text, which shows that a title is never parsed as markup.
  expect(text('#mTitle')).toBe('<b>Second</b>');
  expect(query('main')?.inert).toBe(true);
  // The focus moves into the body's field some time after opening, so this waits for it instead of
  // checking at once.
  await vi.waitFor(() => expect(document.activeElement?.id).toBe('field'), { timeout: 30_000 });

  // A job covers the dialog, too: Escape must leave both alone.
  const job = showBusy('Working');
  // The job lies above the dialog, and whatever isn't uppermost is inert. That is also how the
  // dialog's own close request knows to ignore Escape.
  expect(second.ov.inert).toBe(true);
  pressEscape();
  // The field had the focus when the job began, so it gets it back when the job ends.
  job.close();
  expect([text('#mTitle'), document.activeElement?.id]).toEqual(['<b>Second</b>', 'field']);

  // A press that begins in the box is none on the dimmed page. The bare click on the overlay after
  // it closes nothing either, because no pointerdown on the overlay came before.
  press(query('.modal'));
  query('.overlay')?.click();
  expect(isCovered()).toBe(true);
  // Both halves of this press hit the overlay, but a `detail` of 2 marks the end of a double
  // click, which may belong to whatever opened the dialog.
  press(second.ov, 2);
  expect(isCovered()).toBe(true);
  press(second.ov);
  expect([isCovered(), query('main')?.inert, document.activeElement?.id]).toEqual([false, false, 'open']);
  await second.closed;
});

// The last value is how often the primary button's action runs: once in a plain dialog, not at all
// in a workshop.
test.each([
  ['goes on', false, 1],
  ['only finishes the field where more is to be done', true, 0],
])('Enter in a field %s', (_, workshop, times) => {
  const goOn = vi.fn();
  openDialog({
    title: 'Meme',
    workshop,
    body: html`<input id="field">`,
    buttons: [{ label: 'Save', cls: 'primary', onClick: goOn }],
  });
  const changed = vi.fn();
  query('#field')?.focus();
  // The blur is expected in both cases, so that a field's value is settled before the dialog acts
  // on it.
  query('#field')?.addEventListener('blur', changed);
  query('#field')?.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }),
  );
  expect([goOn.mock.calls.length, changed.mock.calls.length]).toEqual([times, 1]);
});

test('the Back button of a phone closes what lies on top, and nothing beneath', () => {
  // Stands in for the browser's list of active close watchers, newest last.
  const watchers: { onclose?: () => void }[] = [];
  class CloseWatcher {
    onclose?: () => void;
    constructor() {
      watchers.push(this);
    }
    destroy() {
      watchers.splice(watchers.indexOf(this), 1);
    }
  }
  vi.stubGlobal('CloseWatcher', CloseWatcher);
  openDialog({ title: 'Export' });
  const job = showBusy('Working');
  // Goes through a copy, since a watcher that is destroyed takes itself out of the list during the
  // loop. The dialog is told to close as well, but stays because it is inert beneath the job.
  for (const { onclose } of [...watchers]) onclose?.();
  job.close();
  expect(text('#mTitle')).toBe('Export');
  // With the job gone the dialog is uppermost, so the same request now closes it and leaves no
  // watcher behind.
  watchers.at(-1)?.onclose?.();
  expect([isCovered(), watchers.length]).toEqual([false, 0]);
  vi.unstubAllGlobals();
});

test('a window in a shadow root closes by a press beside it, lies under dialogs, and gets its focus back from them', () => {
  const host = document.createElement('div');
  const close = vi.fn();
  const uncover = coverPage('community', host, close);
  // The shadow root comes after `coverPage`, which works because the listeners sit on the host.
  const root = host.attachShadow({ mode: 'open' });
  root.innerHTML = '<section><button>Play</button></section>';
  const button = root.querySelector('button')!;
  // `composed` lets the event leave the shadow root. Listeners on the host then see the host as
  // its target, so only the composed path tells a press on the button from one beside it.
  const pressIn = (type: string) =>
    button.dispatchEvent(new PointerEvent(type, { bubbles: true, composed: true }));
  pressIn('pointerdown');
  pressIn('click');
  expect(close).not.toHaveBeenCalled();

  button.focus();
  openDialog({ title: 'Keep the open design?' });
  // Dialogs lie above the community window, so both it and the page are inert meanwhile.
  expect([host.inert, query('main')?.inert]).toEqual([true, true]);
  query('.modal')?.focus();
  closeDialog();
  // `document.activeElement` would name only the host. The focus must return to the button inside,
  // so the root is asked.
  expect([host.inert, root.activeElement]).toEqual([false, button]);
  press(host);
  // The press only calls the callback. The window stays until `uncover` runs.
  expect(close).toHaveBeenCalledOnce();
  uncover();
  expect([isCovered(), document.activeElement?.id]).toEqual([false, 'open']);
});

test('a question is answered with yes by its verb alone', async () => {
  // Each way to end the question, with the answer it must give. The first button in the footer is
  // the one that says no, and another dialog taking its place counts as no, too.
  const ways: [() => void, boolean][] = [
    [() => query('.primary')?.click(), true],
    [() => query('.mfoot .btn')?.click(), false],
    [pressEscape, false],
    [() => press(query('.overlay')), false],
    [() => openDialog({ title: 'Another' }), false],
  ];
  for (const [way, expected] of ways) {
    const answer = confirmDialog('Delete it?', 'It can’t come back.', 'Delete');
    // The answer is awaited only after this, since the promise stays open until the question is
    // gone.
    way();
    expect(await answer).toBe(expected);
  }
});

test('an error that nobody caught doesn’t leave the page covered', () => {
  document.body.innerHTML = '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
  showBusy('Outer');
  showBusy('Inner');
  // Neither of these two may stop a job: the first is a notice of the browser about layout, the
  // second comes from a script at another address.
  handleGlobalError('ResizeObserver loop', location.href);
  handleGlobalError('x is null', 'https://elsewhere.example/x.js');
  expect(isCovered()).toBe(true);
  // One error of the page's own ends both jobs at once, the outer and the inner.
  handleGlobalError('x is null', location.href);
  expect(isCovered()).toBe(false);
  expect(text('#toastMsg')).toBe(
    'Something went wrong, so that was stopped. Your work is safe. Please try again.',
  );
});

test('an error elsewhere leaves a job that can be cancelled alone, and its Cancel then always frees the page', () => {
  const fail = () => handleGlobalError('y is null', location.href);
  const stop = vi.fn();
  const job = showProgressModal('Exporting', stop);
  showBusy('Loading');
  // Takes away "Loading", which has no Cancel and could cover the page for good. "Exporting" stays
  // and still shows its progress.
  fail();
  job.set(0.5, '50%');
  expect([text('#busyTitle'), text('#vpTxt'), isCovered()]).toEqual(['Exporting', '50%', true]);
  // After an error Cancel uncovers the page at once instead of waiting for the job to close
  // itself, which it may never do.
  query('#vpCancel')?.click();
  expect([stop.mock.calls.length, isCovered()]).toEqual([1, false]);
  job.close();

  // One that is being stopped and fails at that has no Cancel left to press.
  showProgressModal('Exporting', stop);
  query('#vpCancel')?.click();
  expect(isCovered()).toBe(true);
  // The job is already stopping, so nobody could end it by hand. Here the error itself has to free
  // the page.
  fail();
  expect(isCovered()).toBe(false);
});
