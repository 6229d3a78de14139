// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { promptText } from './prompt-text';

// A blank is trimmed to an empty text, which becomes null unless mayBeEmpty is set; Cancel gives
// null even where an empty text would do.
it.each([
  ['a new name', ' New ', 'Save', false, 'New'],
  ['a name taken away where there must be one', ' ', 'Save', false, null],
  ['a name taken away', '', 'Save', true, ''],
  ['second thoughts', '', 'Cancel', true, null],
])('answers %s', async (_, typed, press, mayBeEmpty, expected) => {
  // Awaited only after the click, since the promise settles when the dialog closes.
  const answer = promptText('Name this marker', 'Old', { mayBeEmpty });
  document.querySelector('input')!.value = typed;
  const buttons = [...document.querySelectorAll<HTMLButtonElement>('.mfoot button')];
  buttons.find(({ textContent }) => textContent === press)!.click();
  expect(await answer).toBe(expected);
});
