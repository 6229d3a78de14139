// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { endPlainToast, installToast, showToast } from './toast';

beforeEach(() => {
  // The module keeps its messages from test to test. New elements leave the old toast
  // disconnected, so the next message starts afresh.
  document.body.innerHTML = '<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>';
});

it('shortens long names, and nothing else', () => {
  const told = (message: string) => {
    showToast(message);
    return document.getElementById('toastMsg')?.textContent;
  };
  // It is longer than any name that is cut, but stands outside the quotes.
  const advice = "couldn't be opened. It may be damaged or empty. MP4, MOV and MKV videos all work.";
  // The name has exactly 60 characters, the fewest that are cut: 30 stay in front, 12 at the end,
  // and the 18 between them go.
  expect(told(`“Holiday in the mountains with everybody we know, part 12.mov” ${advice}`)).toBe(
    `“Holiday in the mountains with … part 12.mov” ${advice}`,
  );
  // A match can't run past a closing quote, so the long text between two short names stays whole.
  expect(told(`“Trip.mov” ${advice} “Lake.mov” too`)).toBe(`“Trip.mov” ${advice} “Lake.mov” too`);
});

it('says a success and the warning before it in one message, until something was pressed', () => {
  installToast();
  const [message, button] = [document.getElementById('toastMsg')!, document.getElementById('toastAct')!];
  const told = () => [message.textContent, button.textContent, document.getElementById('toast')!.className];
  const gone = vi.fn();
  const offer = { label: 'Make one', fn: vi.fn() };
  showToast('“Lake” is missing', 'warn', undefined, gone);
  showToast('Opened “Trip”');
  // The warning has no full stop of its own and gets one before the next message.
  expect(told()).toEqual(['“Lake” is missing. Opened “Trip”', '', 'toast show warn']);
  // "Opened “Trip”" is plain and gives way; the warning stays, so its `whenGone` hasn't run.
  showToast('Brand added', '', { label: 'Undo', fn: () => {} });
  expect([...told(), gone.mock.calls.length]).toEqual([
    '“Lake” is missing. Brand added',
    'Undo',
    'toast show warn',
    0,
  ]);
  // Counts as having read the message: the next one replaces everything, and `gone` is called
  // once.
  window.dispatchEvent(new Event('pointerdown'));
  showToast('A copy is lighter.', 'tip', offer);
  // Brings no offer, so the tip keeps its button.
  showToast('Added');
  expect([...told(), gone.mock.calls.length]).toEqual([
    'A copy is lighter. Added',
    'Make one',
    'toast show',
    1,
  ]);
  button.click();
  expect(offer.fn).toHaveBeenCalled();
  showToast('Deleted');
  const end = showToast('Pasted');
  expect(told()[0]).toBe('Pasted');
  // Also stops the timer, which would otherwise outlast the test.
  end();
});

it('loses no warning and no offer to what comes before anybody can have read them', () => {
  installToast();
  const press = () => window.dispatchEvent(new Event('pointerdown'));
  const told = () => [
    document.getElementById('toastMsg')!.textContent,
    document.getElementById('toastAct')!.textContent,
    document.getElementById('toast')!.className,
  ];
  const undo = { label: 'Undo', fn: vi.fn() };
  const copy = { label: 'Make smooth copy', fn: () => {} };
  press();
  showToast("“prices.docx” couldn't be opened.", 'warn');
  // Nothing was pressed since the warning, so both are told, with the button of the tip.
  showToast('“Lake.mov” is large.', 'tip', copy);
  const both = "“prices.docx” couldn't be opened. “Lake.mov” is large.";
  expect(told()).toEqual([both, 'Make smooth copy', 'toast show warn']);

  press();
  const end = showToast('Here is a new list.', '', undo);
  // The list is plain, but stays for its "Undo", as this warning offers nothing.
  showToast('No clips for “harp”.', 'warn');
  // The same text again replaces the earlier one instead of standing twice.
  showToast('No clips for “harp”.', 'warn');
  // Does nothing while there is an offer.
  endPlainToast();
  expect(told()).toEqual(['Here is a new list. No clips for “harp”.', 'Undo', 'toast show warn']);
  // The offer has gone, the warning hasn't been read.
  end();
  // The offer no longer holds it back, but an unread warning without an offer stays.
  endPlainToast();
  expect(told()).toEqual(['No clips for “harp”.', '', 'toast show warn']);
  // Now the warning counts as read, and the same call takes it away.
  press();
  endPlainToast();
  expect(told()[2]).toBe('toast');
});

it('keeps the keyboard only when its button was pressed by a key', () => {
  installToast();
  const button = document.getElementById('toastAct')!;
  // A click made by a key has a `detail` of 0, one made by the pointer counts its presses from 1.
  const focusedAfter = (detail: number) => {
    showToast('Deleted', '', { label: 'Undo', fn: () => {} });
    button.focus();
    button.dispatchEvent(new MouseEvent('click', { detail }));
    return document.activeElement === button;
  };
  expect([focusedAfter(0), focusedAfter(1)]).toEqual([true, false]);
});
