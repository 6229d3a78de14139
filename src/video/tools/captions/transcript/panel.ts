/** The transcript beside the media: a click on a word goes there, deleted words are cut from the video. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { repeat } from 'lit-html/directives/repeat.js';
import {
  chooseSpeechModel,
  chosenSpeechModel,
  endsSentence,
  fillersIn,
  type SpeechModel,
  speechModels,
  whereSpeechGoes,
} from '../../../../audio/dsp';
import {
  byId,
  clamp,
  failedNote,
  firstPlace,
  icon,
  listen,
  query,
  selectRow,
  shortcutKey,
  spaceBetween,
} from '../../../../shell';
import { previewLayers, VX, videoKeys, vPause, vSeek } from '../../../core';
import { vTrDelete } from './cut';
import { vRemoveFillers } from './fillers';
import { unreadMedia, vReadSpeech, whyUnread } from './read';
import { selectedWordIndices, selectWords, wordIndex } from './selection';
import { type TranscriptEntry, trEntries } from './words';

const PANEL = 'vTrPanel';
/** A pause after a sentence that begins a paragraph. */
const PARAGRAPH_PAUSE = 1.2;
/** So long after a word, nobody says it any more. */
const LINGER = 0.3;

/** As they were last drawn. */
let panelEntries: readonly TranscriptEntry[] = [];
let isSelecting = false;
let highlightedWord = -1;
let shown: Element | null = null;
/** The playhead as it was last looked for. The list only follows when that moves: after a cut it stays where it is. */
let followed = Number.NaN;
/** Where a selection with Shift and the arrow keys began, and how far it has come. */
let reach: [from: number, to: number] | null = null;

/** A press on the button must not end the selection that it is for. */
const keepSelection = (event: Event) => event.preventDefault();

interface Paragraph {
  /** Its words, by their places in the transcript; the last one isn't among them. */
  from: number;
  to: number;
  /** The same words keep their elements when others are cut out before them. */
  key: string;
  isNewClip: boolean;
}

function paragraphs(): Paragraph[] {
  const found: Paragraph[] = [];
  const seen = new Map<string, number>();
  for (const [i, { w, s, c, ci, T0 }] of panelEntries.entries()) {
    const before = panelEntries[i - 1];
    const isNewClip = before !== undefined && before.ci !== ci;
    const isPause = before && endsSentence(before.w, w) && T0 - before.T1 > PARAGRAPH_PAUSE;
    if (!before || isNewClip || isPause) {
      const first = `${c.mediaId} ${s} ${w}`;
      const times = seen.get(first) ?? 0;
      seen.set(first, times + 1);
      found.push({ from: i, to: i, key: `${first} ${times}`, isNewClip });
    }
    found.at(-1)!.to = i + 1;
  }
  return found;
}

const word = ({ w }: TranscriptEntry, k: number, isFiller: boolean) =>
  html`<span class="tw ${isFiller ? 'fill' : ''}" data-k=${k}>${w}</span>${spaceBetween(w, panelEntries[k + 1]?.w ?? '')}`;

const text = (fillers: ReadonlySet<number>) =>
  repeat(
    paragraphs(),
    ({ key }) => key,
    ({ from, to, isNewClip }) =>
      html`${isNewClip ? html`<hr>` : nothing}<p>${panelEntries.slice(from, to).map((entry, i) => word(entry, from + i, fillers.has(from + i)))}</p>`,
  );

function goToWord(i: number): void {
  const entry = panelEntries[i];
  if (!entry) return;
  vPause();
  vSeek(entry.T0 + 0.001, true);
}

function clickWord({ target }: Event): void {
  const i = wordIndex(target as Element);
  reach = null;
  if (i !== null && getSelection()?.isCollapsed) goToWord(i);
}

function pressKey(event: KeyboardEvent): void {
  const { key, shiftKey, altKey } = event;
  if (event.ctrlKey || event.metaKey) {
    // The browser copies the text; the editor would copy clips.
    const letter = shortcutKey(event);
    if (letter === 'c' && selectedWordIndices().length > 0) event.stopPropagation();
    if (letter === 'a') {
      reach = [0, panelEntries.length - 1];
      selectWords(...reach);
      event.preventDefault();
      event.stopPropagation();
    }
    return;
  }
  const step = { ArrowLeft: -1, ArrowRight: 1 }[key];
  if (step && !altKey) {
    const hasSelection = selectedWordIndices().length > 0;
    const at = hasSelection && reach ? reach[1] : Math.max(0, entryAt(VX.time));
    const next = clamp(at + step, 0, panelEntries.length - 1);
    if (shiftKey) {
      // The first press takes the word at which one stands.
      reach = hasSelection && reach ? [reach[0], next] : [at, at];
      selectWords(...reach);
    } else {
      getSelection()?.removeAllRanges();
      goToWord(next);
    }
  } else if (key === 'Escape' && selectedWordIndices().length > 0) getSelection()?.removeAllRanges();
  else return;
  event.preventDefault();
  event.stopPropagation();
}

/** Chosen here, but not used yet. */
let model: SpeechModel | null = null;

function readSpeech(): void {
  chooseSpeechModel(model ?? chosenSpeechModel());
  void vReadSpeech();
}

/** Nobody's sound is sent before they have read that it will be. */
function whoListens(): TemplateResult {
  const now = model ?? chosenSpeechModel();
  const choose = (value: string) => {
    model = value as SpeechModel;
    vTrRender();
  };
  return html`${selectRow('vTrModel', 'Accuracy', speechModels(), now, choose)}
    <p class="hint">${whereSpeechGoes(now)}</p>`;
}

function panel(): TemplateResult {
  const unread = unreadMedia().length > 0;
  const fillers = fillersIn(panelEntries);
  const isRead = panelEntries.length > 0;
  const look = panelEntries.map(({ w, ci, T0 }) => `${ci} ${T0.toFixed(2)} ${w}`).join('\n');
  const failure = unread && whyUnread();
  return html`${unread ? whoListens() : nothing}
    ${failure ? failedNote(failure, readSpeech) : nothing}
    <div class="btnrow">
      ${
        unread && !failure
          ? html`<button class="btn" @click=${readSpeech}>${icon('text')}Read the speech</button>`
          : nothing
      }
      ${
        isRead
          ? html`<button class="btn" id="vTrCut" ?disabled=${!isSelecting} @mousedown=${keepSelection}
              @click=${() => vTrDelete()}>${icon('cut')}Delete selected</button>
            <button class="btn" @click=${() => vRemoveFillers()}>${icon('silence')}Remove fillers${fillers.size > 0 ? ` (${fillers.size})` : ''}</button>`
          : nothing
      }
    </div>
    ${
      isRead
        ? html`<div id="vTrText" tabindex="0" role="group" aria-label="Words of the video" @click=${clickWord}
            @keydown=${pressKey}>${guard([look], () => text(fillers))}</div>`
        : html`<p class="hint">${
            unread
              ? 'Read the speech to get a transcript. Delete words here and the video is cut to match.'
              : 'No speech in the main track yet.'
          }</p>`
    }`;
}

export function vTrRender(): void {
  const box = byId(PANEL);
  if (box.hidden) {
    followed = Number.NaN;
    return;
  }
  panelEntries = trEntries();
  // Another word may stand in its place now.
  shown?.classList.remove('now');
  shown = null;
  highlightedWord = -1;
  render(panel(), box);
  highlightCurrentWord();
}

/** The last entry that has begun by then. */
function entryAt(t: number): number {
  return firstPlace(panelEntries.length, (i) => panelEntries[i].T0 > t) - 1;
}

/** Marks the word at the playhead. Called for every frame, so the page is touched only when the word changes. */
export function highlightCurrentWord(): void {
  if (panelEntries.length === 0 || byId(PANEL).hidden) return;
  const hasMoved = followed !== VX.time;
  followed = VX.time;
  const at = entryAt(VX.time);
  const word = at >= 0 && VX.time <= panelEntries[at].T1 + LINGER ? at : -1;
  if (word === highlightedWord) return;
  highlightedWord = word;
  shown?.classList.remove('now');
  shown = query(`#vTrText [data-k="${word}"]`);
  if (!shown) return;
  shown.classList.add('now');
  if (!hasMoved) return;
  const box = byId('vTrText').getBoundingClientRect();
  const { top, bottom } = shown.getBoundingClientRect();
  if (top >= box.top + 30 && bottom <= box.bottom - 10) return;
  // By hand, since `scrollIntoView` would also move what lies around the panel.
  byId('vTrText').scrollTop += (top + bottom) / 2 - (box.top + box.bottom) / 2;
}

function watchSelection(): void {
  const now = !byId(PANEL).hidden && selectedWordIndices().length > 0;
  if (now === isSelecting) return;
  isSelecting = now;
  if (!byId(PANEL).hidden) render(panel(), byId(PANEL));
}

/** Runs once, when the transcript is first shown. */
export function installTranscriptPanel(): void {
  previewLayers.add({ id: 'spoken-word', draw: highlightCurrentWord });
  videoKeys.add({
    id: 'transcript',
    order: -1,
    keys: ['delete', 'backspace'],
    when: () => selectedWordIndices().length > 0,
    press: () => vTrDelete(),
    help: ['Edit', 'Delete', 'In the transcript: cut the selected words from the video'],
  });
  listen(document, 'selectionchange', watchSelection);
}
