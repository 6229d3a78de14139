/** The transcript under the waveform: selecting its words selects their sound, deleting them cuts it. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import {
  byId,
  clamp,
  cleanFileName,
  counted,
  currentView,
  failedNote,
  icon,
  queryAll,
  saveBlob,
  showToast,
  spaceBetween,
} from '../../../shell';
import { type SpeechModel, speechChoice, speechModels, whereSpeechGoes } from '../../dsp';
import { setSel } from '../clip';
import { updateUI } from '../operations';
import { isPlaying, playPosition, startPlayback } from '../playback';
import { A } from '../state';
import { atrDeleteSelection, atrRemoveFillers, atrShortenPauses, fillerWords } from './cut';
import { modelInUse, read } from './read';
import { ATR, atrSample, atrWordRange, isStale } from './state';
import { atrPlainText, beginsParagraph, transcriptSrt } from './text';

/**
 * The empty code is what ATR.lang starts with, so "Any language" is selected until another one is
 * chosen.
 */
const LANGUAGES: readonly (readonly [string, string])[] = [
  ['', 'Any language'],
  ['en', 'English'],
  ['es', 'Spanish'],
  ['fr', 'French'],
  ['it', 'Italian'],
  ['pt', 'Portuguese (Brazil)'],
  ['hi', 'Hindi'],
  ['de', 'German'],
  ['nl', 'Dutch'],
  ['tr', 'Turkish'],
  ['ru', 'Russian'],
  ['pl', 'Polish'],
  ['ar', 'Arabic'],
  ['zh', 'Chinese'],
];

/**
 * The clipboard rejects the write when the browser doesn't permit it; the toast then sends the
 * user to the text on the page, which can be copied by hand.
 */
async function copyText(): Promise<void> {
  try {
    await navigator.clipboard.writeText(atrPlainText(ATR.words ?? []));
    showToast('Transcript copied.');
  } catch {
    showToast("Couldn't copy. Select the text and copy it yourself.", 'warn');
  }
}

/** Its button has nothing more to do afterwards, and would take the focus with it. */
function removeFillers(): void {
  // The button is drawn only when there are words, and #atrText is drawn with them, so there is an
  // element to take the focus.
  byId('atrText').focus({ preventScroll: true });
  void atrRemoveFillers();
}

function saveCaptions(): void {
  const file = new Blob([transcriptSrt(ATR.words ?? [])], { type: 'application/x-subrip' });
  void saveBlob(`${cleanFileName(A.name)}.srt`, file);
}

/**
 * Called without an argument it flips the panel. Opening starts a reading by itself only when
 * there is a clip, a speech choice was made before, and ATR.words is null. An empty list means
 * that the clip was read and had no speech, so it isn't read again.
 */
export function toggleTranscript(open = !ATR.open): void {
  ATR.open = open;
  draw();
  // Nobody's sound is sent before they have read that it will be.
  if (open && !ATR.words && A.ch && speechChoice()) void read();
}

/**
 * `sel` keeps its direction, [where it began, where it has got to], while the sound is marked from
 * the lower word to the higher. With "um" at 0.5 to 0.8 s and "yes" at 1.5 to 1.9 s as words 1 and
 * 2 of the test's clip, [2, 1] marks samples 400 to 1880 at a rate of 1000, the same range that
 * atrWordRange gives for a cut.
 */
function selectWords(sel: readonly [number, number]): void {
  ATR.sel = sel;
  const first = Math.min(...sel);
  const last = Math.max(...sel);
  setSel(atrSample(atrWordRange(first, first)[0]), atrSample(atrWordRange(last, last)[1]));
  updateUI();
  draw();
  const text = byId('atrText');
  text.focus({ preventScroll: true });
  // Scrolls to the end that moves, not to the lower word, so that a selection growing in either
  // direction is followed.
  queryAll(`.tw[data-i="${sel[1]}"]`, text)[0]?.scrollIntoView({ block: 'nearest' });
}

/**
 * The index of the word under the event, or null between words and in the margins. The test is for
 * undefined because 0 is a valid index.
 */
const wordAt = ({ target }: Event) => {
  const index = (target as HTMLElement).closest<HTMLElement>('.tw')?.dataset['i'];
  return index === undefined ? null : Number(index);
};

/** With Shift, the selection runs on from where it began. */
function selectTo(i: number, withShift: boolean): void {
  // Without Shift every selection starts afresh here; with Shift and no anchor yet, the word
  // itself becomes the anchor. With the anchor at 5, going to word 2 gives [5, 2], and then going
  // to 7 gives [5, 7].
  if (!withShift || ATR.anchor === null) ATR.anchor = i;
  selectWords([ATR.anchor, i]);
}

function clickWord(event: MouseEvent): void {
  const i = wordAt(event);
  // After a drag from one word to another the click goes to an element that holds both, so no word
  // is found and the dragged selection stays.
  if (i !== null) selectTo(i, event.shiftKey);
}

/**
 * Only notes where a drag would begin; the selection itself waits for a move or a click. A press
 * between words sets null, which makes dragOverWord ignore the moves that follow.
 */
function pressWord(event: PointerEvent): void {
  if (!event.shiftKey) ATR.anchor = wordAt(event);
}

/** Touch scrolls the text instead. */
function dragOverWord(event: PointerEvent): void {
  // `buttons` is 1 only while the main button alone is held.
  if (event.buttons !== 1 || event.pointerType === 'touch' || ATR.anchor === null) return;
  const i = wordAt(event);
  // Moves inside the word that was reached last are skipped, because each call of selectTo draws
  // the panel and sets the selection again.
  if (i !== null && i !== (ATR.sel ?? [])[1]) selectTo(i, true);
}

/**
 * Plays from the start of the word to the end of the clip, whatever is selected. Off a word the
 * index becomes -1, which finds nothing.
 */
function playFrom(event: Event): void {
  const word = ATR.words?.[wordAt(event) ?? -1];
  if (word) startPlayback(atrSample(word.s), A.len);
}

/** The word before or after the cursor, which stands where the last ones were cut. */
function wordBesideCursor(step: number): number {
  // With words starting at samples 0, 1000 and 2000 and the cursor at 1500, a step right gives
  // word 2 and a step left word 1. The result can be -1 or words.length at the ends; pressKey
  // clamps it.
  const words = ATR.words ?? [];
  const next = words.findIndex(({ s }) => atrSample(s) >= A.cursor);
  const after = next < 0 ? words.length : next;
  return step > 0 ? after : after - 1;
}

function pressKey(event: KeyboardEvent): void {
  // Combinations such as Ctrl+C pass through untouched. Shift isn't among them, since it extends
  // the selection.
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
  if (step) {
    const last = (ATR.words?.length ?? 0) - 1;
    // Steps from the end that moves, sel[1]. Without Shift a longer selection therefore shrinks to
    // the one word beside that end.
    selectTo(clamp(ATR.sel ? ATR.sel[1] + step : wordBesideCursor(step), 0, last), event.shiftKey);
  } else if (!ATR.sel) return;
  else if (event.key === 'Delete' || event.key === 'Backspace') void atrDeleteSelection();
  else if (event.key === 'Escape') {
    ATR.sel = null;
    draw();
  } else return;
  // The editor has keys of its own for these.
  event.preventDefault();
  // Only the keys handled above get here; the others have returned, so they still reach the rest
  // of the editor.
  event.stopPropagation();
}

function text(fillers: ReadonlySet<number>): TemplateResult {
  const words = ATR.words ?? [];
  // With nothing selected both bounds are -1, which no index equals, so no word is marked.
  const from = Math.min(...(ATR.sel ?? [-1]));
  const to = Math.max(...(ATR.sel ?? [-1]));
  const paragraphs: TemplateResult[][] = [];
  for (const [i, { w }] of words.entries()) {
    // Word 0 always opens a paragraph, so there is one to push to below.
    if (i === 0 || beginsParagraph(words, i)) paragraphs.push([]);
    const filler = fillers.has(i) ? 'fill' : '';
    const on = i >= from && i <= to ? 'on' : '';
    // The space goes after the span and not into it, so a click on it hits no word.
    const space = spaceBetween(w, words[i + 1]?.w ?? '');
    paragraphs.at(-1)!.push(html`<span class="tw ${filler} ${on}" data-i=${i}>${w}</span>${space}`);
  }
  // The handlers sit on the container and wordAt finds the word from the event's target, so the
  // words need none of their own. The tabindex lets the box take the focus, without which it would
  // get no keys.
  return html`<div id="atrText" tabindex="0" role="textbox" aria-multiline="true" aria-readonly="true" aria-label="Words of the clip"
    @pointerdown=${pressWord} @pointermove=${dragOverWord} @click=${clickWord} @dblclick=${playFrom} @keydown=${pressKey}>${paragraphs.map((words) => html`<p>${words}</p>`)}</div>`;
}

function panel(): TemplateResult {
  // An empty list counts as no words here: the hint stays, the editing buttons are left out and
  // the button offers a first reading.
  const words = ATR.words?.length ? ATR.words : null;
  const fillers = fillerWords();
  const choose = (set: (value: string) => void) => (event: Event) =>
    set((event.target as HTMLSelectElement).value);
  // Nothing else in the panel depends on the language, so no redraw is needed; the model does
  // change the hint about where the speech goes.
  const chooseLanguage = choose((value) => {
    ATR.lang = value;
  });
  const chooseModel = choose((value) => {
    ATR.model = value as SpeechModel;
    draw();
  });
  const fillerLabel =
    fillers.size === 0 ? 'Remove filler words' : `Remove ${counted(fillers.size, 'filler word')}`;
  // The note about a failure shows only while the clip has the channels that failed, so it goes
  // away with an edit or another clip.
  return html`<div class="atrbar">
      <b>Transcript</b>
      <span class="muted">${
        words
          ? `${counted(words.length, 'word')}. Select words and press Delete to cut them from the sound.`
          : 'Read the speech, then edit the sound by deleting words, like a text document.'
      }</span>
      <button class="btn icon ghost" id="atrX" title="Close" aria-label="Close" @click=${() => toggleTranscript(false)}>${icon('x')}</button>
    </div>
    ${words ? nothing : html`<p class="hint" id="atrWhere">${whereSpeechGoes(modelInUse())}</p>`}
    <div class="atrbar">
      ${
        words
          ? html`<button class="btn" id="atrFill" ?disabled=${fillers.size === 0} @click=${removeFillers}>${fillerLabel}</button>
        <button class="btn" id="atrPause" @click=${() => void atrShortenPauses()}>Shorten long pauses</button>
        <button class="btn" id="atrCopy" @click=${() => void copyText()}>Copy text</button>
        <button class="btn" id="atrSrt" @click=${saveCaptions}>Save captions (.srt)</button>`
          : nothing
      }
      <span class="grow"></span>
      <select id="atrLang" aria-label="Language" @change=${chooseLanguage}>${LANGUAGES.map(
        ([code, name]) => html`<option value=${code} ?selected=${code === ATR.lang}>${name}</option>`,
      )}</select>
      <select id="atrModel" aria-label="Accuracy" @change=${chooseModel}>${speechModels().map(
        ([id, name]) => html`<option value=${id} ?selected=${id === modelInUse()}>${name}</option>`,
      )}</select>
      <button class="btn" id="atrGo" @click=${() => void read()}>${words ? 'Read again' : 'Read the speech'}</button>
    </div>
    ${ATR.failed && ATR.failed.ch === A.ch ? failedNote(ATR.failed.reason, read) : nothing}
    ${
      isStale()
        ? html`<p class="note warn">The sound changed since it was read, so the words may be out of place. Press Read again.</p>`
        : nothing
    }
    ${words ? text(fillers) : nothing}`;
}

/**
 * A closed panel is emptied and not just hidden, so #atrText exists only while the panel is open
 * and has words. Code that looks it up has to check both first, as followSound does.
 */
export function draw(): void {
  const box = byId('atrBox');
  box.hidden = !ATR.open;
  const button = byId('bTr');
  button.setAttribute('aria-pressed', String(ATR.open));
  button.classList.toggle('on', ATR.open);
  render(ATR.open ? panel() : nothing, box);
}

/** Marks the word that is being heard. */
export function followSound(): void {
  // Runs on a timer, so it leaves early whenever there is nothing to mark.
  if (!ATR.open || !ATR.words?.length || !isPlaying() || currentView() !== 'audio') return;
  const time = playPosition() / A.sr;
  // The first word that hasn't ended yet. In a pause that is already the coming word: with words
  // at 0 to 0.3 and 0.4 to 0.8 s, time 0.35 gives the second. After the last word it is -1, which
  // matches no span, so only the old mark is removed.
  const now = ATR.words.findIndex(({ e }) => e > time);
  const box = byId('atrText');
  for (const word of queryAll('.tw.now', box))
    if (word.dataset['i'] !== String(now)) word.classList.remove('now');
  const word = queryAll(`.tw[data-i="${now}"]`, box)[0];
  // A word that is already marked isn't scrolled to again, so the user can scroll away while it is
  // heard.
  if (!word || word.classList.contains('now')) return;
  // This class is unknown to the template. A redraw that changes the word's other classes drops
  // it, and the next tick puts it back.
  word.classList.add('now');
  const shown = box.getBoundingClientRect();
  const { bottom, top } = word.getBoundingClientRect();
  if (top < shown.top || bottom > shown.bottom) word.scrollIntoView({ block: 'nearest' });
}
