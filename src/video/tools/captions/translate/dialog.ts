/** "Translate captions": a second track over the first, or other words in their place. */
import { html } from 'lit-html';
import {
  type Choice,
  embeddedHost,
  isCancel,
  openDialog,
  selectRow,
  showToast,
  withProgress,
} from '../../../../shell';
import { edit, nextItemId, type TextItem, UNDO_ACTION, VX, vPause } from '../../../core';
import { languageName, TRANSLATE_LANGS, trRoute } from './languages';
import { translateList } from './translate';

type Result = 'add' | 'replace';

/**
 * The first of each pair must be a `Result`, because the dialog stores the chosen value without
 * checking it.
 */
const RESULTS: readonly Choice[] = [
  ['add', 'Add as a second caption track'],
  ['replace', 'Replace the captions'],
];

/** What was translated isn't translated again. */
const sourceCaptions = () =>
  VX.texts.filter(({ cap, lang2 }) => cap && !lang2).sort((a, b) => a.start - b.start);

/** The same caption once more, at the top, wherever the first one was moved to. */
function secondCaption(item: TextItem, text: string, lane: number, lang2: string): TextItem {
  // The word timings belong to the original wording, so the copy goes without them. The deep clone
  // lets `kf` and `xf` change without touching the first caption.
  const { words: _, ...copy } = structuredClone(item);
  // Keyframes for the height would carry the copy away from the top, whatever `xf.y` says.
  delete copy.kf.y;
  return { ...copy, id: nextItemId(), text, lane, lang2, pos: 'top', xf: { ...copy.xf, y: 0 } };
}

/**
 * The keys must be the very objects in `VX.texts`, since replacing writes straight into them. All
 * of it is one undo step.
 */
export function addTranslation(texts: ReadonlyMap<TextItem, string>, to: string, result: Result): void {
  edit(() => {
    // Worked out once, before anything is added, so the whole translation shares one new lane
    // above the rest. With lanes 0 and 2 in use it is 3.
    const lane = Math.max(-1, ...VX.texts.map((item) => item.lane)) + 1;
    for (const [item, text] of texts) {
      if (result === 'add') VX.texts.push(secondCaption(item, text, lane, to));
      else {
        item.text = text;
        delete item.words;
      }
    }
  });
}

async function translateCaptions(from: string, to: string, result: Result): Promise<void> {
  // Sorted by start, so the lines are translated in the order in which they are shown.
  const items = sourceCaptions();
  const lines = items.map(({ text }) => text);
  try {
    const translated = await withProgress('Translating captions', (dialog, signal) =>
      translateList(lines, from, to, (fraction, text) => dialog.set(fraction, text), signal),
    );
    // Lines and captions are paired by index, so `translateList` has to return one text for each
    // line, in the same order. Nothing is edited before this point, so cancelling or failing
    // leaves the captions as they were.
    addTranslation(new Map(items.map((item, i) => [item, translated[i]])), to, result);
    showToast(`Captions translated to ${languageName(to)}`, '', UNDO_ACTION);
  } catch (error) {
    if (isCancel(error)) showToast('Translation cancelled.');
    else {
      showToast(
        embeddedHost
          ? 'Translation works on the Velmoran website.'
          : "Couldn't translate. Check your connection and try again.",
        'warn',
      );
    }
  }
}

/**
 * Equal languages are dealt with first, so no route is looked up for them. One `m2m` step anywhere
 * in the route is enough for the note on the bigger model.
 */
function note(from: string, to: string): string {
  if (from === to) return 'Pick two different languages.';
  return trRoute(from, to).some(({ m2m }) => m2m)
    ? 'This language pair needs a bigger model (about 600 MB). It downloads once and then runs on this device.'
    : 'The translation model downloads once and then runs on this device.';
}

export function vTranslate(): void {
  if (sourceCaptions().length === 0) {
    showToast('Add captions first.');
    return;
  }
  vPause();
  const settings = { from: 'en', to: 'es', result: 'add' as Result };
  const select = (id: string, label: string, key: keyof typeof settings, choices: readonly Choice[]) =>
    selectRow(id, label, choices, settings[key], (value) => {
      // `body` and `buttons` are functions so that this update builds them again: picking the same
      // language twice changes the note and disables "Translate" at once.
      Object.assign(settings, { [key]: value });
      dialog.update();
    });
  const dialog = openDialog({
    title: 'Translate captions',
    body: () => html`
      ${select('trFrom', 'From', 'from', TRANSLATE_LANGS)}
      ${select('trTo', 'To', 'to', TRANSLATE_LANGS)}
      ${select('trResult', 'Result', 'result', RESULTS)}
      <p class="hint" role="status">${note(settings.from, settings.to)}</p>`,
    buttons: () => [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Translate',
        cls: 'primary',
        disabled: settings.from === settings.to,
        onClick(close) {
          close();
          // Not awaited, since the function reports its own errors in a toast.
          void translateCaptions(settings.from, settings.to, settings.result);
        },
      },
    ],
  });
}
