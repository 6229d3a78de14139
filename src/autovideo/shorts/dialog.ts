/** The dialog in which a short is typed, with the short itself beside it. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import {
  type Choice,
  type ContextMenuItem,
  type DialogHandle,
  formatTime,
  icon,
  isTouchScreen,
  openDialog,
  optionsHtml,
  promptText,
  query,
  queryAll,
  showToast,
} from '../../shell';
import { openMenuUnder, voicesFor, vPause } from '../../video/core';
import type { ShortsFormat } from './format';
import { shortsTiming } from './list';
import { SHORTS_LOOKS, type ShortsLookKey } from './looks';
import { makeShort } from './make';
import { keepVoiceSettings, makerOf, readVoiceSettings, type ShortsMaker, type VoiceSettings } from './maker';
import { PreviewPlayer } from './player';
import { clipQueries } from './queries';
import { chooseRank, growTo, removeRow, type ShortsRow, typeName } from './rows-of-list';
import './shorts.css';
import { VoiceSample } from './voice-sample';
import { readScript, voiceScript } from './voice-script';

const NAME_LONGEST = 40;
const FACT_LONGEST = 90;
const TITLE_LONGEST = 60;
const PRICE_LONGEST = 20;
const SPEEDS: readonly Choice[] = [
  ['0.9', 'Calm'],
  ['1', 'Normal'],
  ['1.12', 'Energetic'],
];
/**
 * Gives the dialog a moment to appear before the title is selected.
 */
const SELECT_MS = 60;

const typed = ({ target }: Event) => (target as HTMLInputElement | HTMLSelectElement).value;

/**
 * The order of the cases matters: a running search comes before the counts, and no clips before
 * all clips, so that an empty list isn't called complete.
 */
function clipsLine({ isSearching, state: { rows } }: ShortsMaker): string {
  const n = rows.length;
  const k = rows.filter(({ file, stock }) => file ?? stock).length;
  if (isSearching) return 'Looking for a clip for every row…';
  if (k === 0)
    return 'Each row gets its own clip, found from what you typed. Press Find to see them first, or Use my own.';
  if (k === n) return 'Every row has a clip. Click one to swap it for another.';
  return `${k} of ${n} rows have a clip. The rest are found for you when you press Make. Click a clip to swap it.`;
}

/**
 * A person's own file comes before a stock clip when a row has both.
 */
function clipHint({ file, stock }: ShortsRow): string {
  if (file) return file.name;
  return stock ? `Stock clip: “${stock.q}”. Click to swap` : 'Add a clip or photo for this one';
}

/** The maker of a format, as it was left. `back` shows all formats. */
export function openMaker(format: ShortsFormat, back: () => void, look?: ShortsLookKey): HTMLElement {
  vPause();
  const maker = makerOf(format, look);
  const { place, limits, nameLabel = 'Name' } = format;
  const { min, max, step } = limits;
  // Formats with a fixed number of rows get no button for adding one.
  const isFixed = min === max;
  let voice = readVoiceSettings();
  const player = new PreviewPlayer(maker);
  // The callback reads `dialog`, which is declared one line below, so it must not be called while
  // the sample is still being constructed.
  const sample = new VoiceSample(() => dialog?.update());
  // Stays null until openDialog() returns. What may run before that reaches it with `?.`.
  let dialog: DialogHandle | null = null;

  // The one way to show a change: the preview learns of it and the dialog is drawn again. Code
  // that alters the maker's state here has to call it afterwards.
  const changed = () => {
    void player.change();
    dialog?.update();
  };
  // The maker reports its own changes, such as clips that were found, to the dialog opened last.
  // Opening another one for the same maker replaces this.
  maker.changed = changed;
  // Kept at once, so closing the dialog in whatever way doesn't lose the choice.
  const setVoice = (change: Partial<VoiceSettings>) => {
    voice = { ...voice, ...change };
    keepVoiceSettings(voice);
    changed();
  };
  // Looks rows up by their position on the page, so a new row can be focused only after changed()
  // has drawn it.
  const rowField = (i: number) => queryAll<HTMLInputElement>('.vvname', dialog?.ov)[i];
  const tellAt = (i: number, text: string, field = '.vvname') => {
    showToast(text, 'warn');
    queryAll<HTMLInputElement>(field, dialog?.ov)[i]?.focus();
  };

  // ---------------------------------------------------------------- Rows

  const add = () => {
    // Rows come in steps, so one press may add several; the focus goes to the index that growTo()
    // returns.
    const first = growTo(format, maker.state, maker.state.rows.length + step);
    changed();
    rowField(first)?.focus();
  };
  const remove = (i: number) => {
    removeRow(format, maker.state, i);
    changed();
    // The row that moved up gets the focus, or the last one if the end was removed: without the
    // last of five rows, index 4 becomes 3.
    rowField(Math.min(i, maker.state.rows.length - 1))?.focus();
  };

  /** Another dialog takes the place of this one; the maker comes back with what was typed. */
  const searchWord = async (row: ShortsRow) => {
    // Read before the prompt opens, while the row is certainly the one that was clicked.
    const i = maker.state.rows.indexOf(row);
    // Starts from the word that found the present clip, otherwise from the first one derived from
    // what was typed.
    const before = row.stock?.q ?? clipQueries(format, maker.list, i)[0] ?? '';
    const word = await promptText('Search stock clips for', before);
    // Comes back even when the prompt was cancelled, and before the search, so that its progress
    // can be seen. No look is passed, which leaves the chosen one to the maker.
    openMaker(format, back);
    if (word) await maker.searchAndTell(row, word);
  };

  const clipMenu = (row: ShortsRow, button: Element) => {
    const { stock, file } = row;
    const count = stock?.list.length ?? 0;
    // Counts from 1 and wraps around: with 5 clips, index 0 offers number 2 and index 4 offers
    // number 1.
    const next = count > 0 ? ((stock!.i + 1) % count) + 1 : 1;
    const items: ContextMenuItem[] = [
      count > 1
        ? ['redo', `Another clip (${next} of ${count})`, '', () => maker.swap(row), true]
        : ['lib', 'Find a stock clip', '', () => void maker.searchAndTell(row), true],
      ['search', 'Search for something else…', '', () => void searchWord(row), true],
      ['insfile', file ? 'Change my file…' : 'Use my own file…', '', () => void maker.chooseFile(row), true],
      null,
      ['del', 'Remove the clip', '', () => maker.removeClip(row), Boolean(file ?? stock)],
    ];
    openMenuUnder(button, items);
  };

  // Draws a select when the format lists its choices, and a text field otherwise. The choices may
  // depend on how many rows there are.
  const placeField = (row: ShortsRow, i: number): TemplateResult | typeof nothing => {
    if (!place) return nothing;
    const choices = place.choices?.(maker.state.rows.length);
    const name = `${place.label} ${i + 1}`;
    const set = (event: Event) => {
      // A rank is set through the whole list, any other place on the row alone.
      if (place.ranks) chooseRank(maker.state.rows, row, typed(event));
      else row.place = typed(event);
      changed();
    };
    return choices
      ? html`<select class="vvplace" aria-label=${name} @change=${set}>${optionsHtml(choices, row.place)}</select>`
      : html`<input class="vvplace" aria-label=${name} placeholder="€89" maxlength=${PRICE_LONGEST} autocomplete="off" .value=${live(row.place)} @input=${set}>`;
  };

  // Returns five or six cells without a wrapper, in the order of the headings in listStep(), so a
  // new cell needs a heading too. `live` compares with what the field really holds, so that a list
  // from the AI also replaces text typed since the last drawing.
  const rowMarkup = (row: ShortsRow, i: number): TemplateResult => {
    // There are ten letters, so a format with letters can't have more than ten rows without losing
    // labels.
    const label = format.letters ? 'ABCDEFGHIJ'[i] : i + 1;
    const hint = clipHint(row);
    const kind = row.file ? 'own' : row.stock ? '' : 'none';
    return html`<span>${label}</span>
      <input class="vvname" aria-label="${nameLabel} ${i + 1}" autocomplete="off" .value=${live(row.name)}
        maxlength=${format.isLong ? FACT_LONGEST : NAME_LONGEST}
        @input=${(event: Event) => {
          typeName(row, typed(event));
          changed();
        }}>
      ${placeField(row, i)}
      <button class="vvclip ${kind} ${row.busy ? 'busy' : ''}" title=${hint} aria-label="Clip ${i + 1}: ${hint}" aria-haspopup="menu"
        aria-busy=${row.busy ? 'true' : 'false'} @click=${(event: Event) => {
          if (!row.busy) clipMenu(row, event.currentTarget as Element);
        }}>${
          row.busy
            ? html`<i class="spin"></i>`
            : row.thumb
              ? html`<img src=${row.thumb} alt="">`
              : icon(kind === 'none' ? 'plus' : 'film')
        }</button>
      <button class="btn ghost icon" title="Remove" aria-label="Remove row ${i + 1}" ?disabled=${maker.state.rows.length - step < min}
        @click=${() => remove(i)}>${icon('x')}</button>`;
  };

  /** Enter goes on to the next row instead of making the video; so do the arrows. */
  const pressed = (event: KeyboardEvent) => {
    const { target, key } = event;
    // While an input method is composing, Enter confirms a word and must not move the focus.
    // Selects and buttons keep their usual keys.
    if (event.isComposing || !(target instanceof HTMLInputElement)) return;
    // Gives -1 for fields other than the names, such as topic, title, price and last line.
    const i = queryAll('.vvname', dialog?.ov).indexOf(target);
    const steps = { Enter: 1, ArrowDown: 1, ArrowUp: -1 }[key];
    // Arrows act in the names alone; Enter is handled in every input, so that it can't set off the
    // dialog's main button.
    if (!steps || (i < 0 && key !== 'Enter')) return;
    event.preventDefault();
    if (target.id === 'vvTopic') {
      void maker.newIdea(isOpen);
      return;
    }
    // From the title, -1 + 1 leads to the first row. Enter in a price or in the last line goes
    // nowhere.
    const next = i < 0 && target.id !== 'vvTitle' ? undefined : rowField(i + steps);
    // Enter in the last name adds rows, provided that it isn't blank and the limit leaves room for
    // a whole step. Arrow up in the first name finds no field and does nothing.
    if (next) next.focus();
    else if (i >= 0 && key === 'Enter' && target.value.trim() && maker.state.rows.length + step <= max) add();
  };

  // ---------------------------------------------------------------- Steps

  const isOpen = () => dialog?.ov.isConnected ?? false;

  // Searches start from the typed names, so the first blank one is pointed out instead.
  const findClips = () => {
    const empty = maker.state.rows.findIndex(({ name }) => !name.trim());
    if (empty >= 0) tellAt(empty, `Type row ${empty + 1} first, so the right clip can be found.`);
    else void maker.findAll();
  };

  // Names are checked first, then places typed by hand, then a running search; just the first
  // problem is told. Places picked from a list aren't checked.
  const make = (close: () => void) => {
    const { rows } = maker.state;
    const empty = rows.findIndex(({ name }) => !name.trim());
    const free = place && !place.choices ? rows.findIndex((row) => !row.place.trim()) : -1;
    if (empty >= 0) tellAt(empty, `Row ${empty + 1} is still empty. Type something, or remove it.`);
    else if (free >= 0) tellAt(free, `Add the ${place!.label.toLowerCase()} for row ${free + 1}.`, '.vvplace');
    else if (maker.isSearching) showToast('Still finding clips, one moment.');
    else {
      // Closing first stops the preview and the voice sample before the work starts. The callback
      // lets makeShort() bring the maker back.
      close();
      void makeShort(maker, () => openMaker(format, back));
    }
  };

  const looks = () =>
    Object.entries(SHORTS_LOOKS).map(([key, { name }]) => {
      const choose = () => {
        maker.state.lk = key as ShortsLookKey;
        // Shows the new look from the beginning rather than from wherever the preview stood.
        player.restart();
        changed();
      };
      return html`<button class="chip" aria-pressed=${key === maker.state.lk ? 'true' : 'false'} @click=${choose}>${name}</button>`;
    });

  const listStep = () => {
    const { state } = maker;
    const order = place?.ranks ? ' · in the order they appear' : '';
    // Takes the key first and then the event, so the three text fields share one handler.
    const set = (key: 'topic' | 'title' | 'cta') => (event: Event) => {
      state[key] = typed(event);
      changed();
    };
    return html`<div class="vvt">
        <input id="vvTopic" aria-label="Topic" maxlength=${TITLE_LONGEST} autocomplete="off"
          placeholder="Any topic, like cars, football, cats or school (optional)" .value=${live(state.topic)} @input=${set('topic')}>
        <button class="btn" id="vvIdea" title="The free AI writes a new title and list, and finds a matching clip for every row"
          ?disabled=${maker.isThinking} @click=${() => void maker.newIdea(isOpen)}>${icon('fx_enhance')}${maker.isThinking ? 'Thinking…' : 'New idea'}</button>
        <button class="btn" id="vvSurprise" title="A random example, no AI needed" ?disabled=${maker.isThinking}
          @click=${() => {
            maker.surprise();
            player.restart();
          }}>Surprise me</button></div>
      <input id="vvTitle" aria-label="Title" placeholder="Title, e.g. Top 5 snacks" maxlength=${TITLE_LONGEST} autocomplete="off"
        .value=${live(state.title)} @input=${set('title')}>
      <div class="vvr ${place?.label.toLowerCase() ?? 'plain'}"><small></small><small>${nameLabel}${order}</small>
        ${place ? html`<small>${place.label}</small>` : nothing}<small>Clip</small><small></small>
        ${state.rows.map(rowMarkup)}</div>
      ${
        isFixed
          ? nothing
          : html`<div class="vvadd"><button class="btn ghost" id="vvAdd" ?disabled=${state.rows.length + step > max} @click=${add}>+ Add one</button>
            <small class="faint">${state.rows.length} of up to ${max}</small></div>`
      }
      <div class="field"><div class="frow"><label for="vvCta">Last line on screen</label></div>
        <input id="vvCta" maxlength=${TITLE_LONGEST} autocomplete="off" .value=${live(state.cta)} @input=${set('cta')}></div>`;
  };

  const voiceStep = () => {
    // Worked out anew at each drawing, so the lines under "What the voice will say" follow the
    // typing.
    const script = voiceScript(format, maker.list);
    const hear = () => {
      // Just the first line is played as a sample. Either part may be missing, which the trim
      // allows for.
      const { a = '', b = '' } = script.lines[0] ?? {};
      void sample.play(`${a} ${b}`.trim(), voice.voice, Number(voice.speed));
    };
    return html`<div class="vvvoice"><label class="check"><input type="checkbox" id="vvVoiceOn" .checked=${live(voice.on)}
        @change=${(event: Event) => setVoice({ on: (event.target as HTMLInputElement).checked })}>Read it out with a natural voice</label>
      ${
        voice.on
          ? html`<select id="vvVoice" aria-label="Voice" @change=${(event: Event) => setVoice({ voice: typed(event) })}>${optionsHtml(voicesFor('en'), voice.voice)}</select>
            <select id="vvSpeed" aria-label="Speed" @change=${(event: Event) => setVoice({ speed: typed(event) })}>${optionsHtml(SPEEDS, voice.speed)}</select>
            <button class="btn" id="vvHear" ?disabled=${sample.isBusy} @click=${hear}>${icon('play')}${sample.label}</button>`
          : nothing
      }</div>
      ${
        voice.on
          ? html`<details class="vvsay"><summary>What the voice will say</summary>
            <ol>${readScript(script).map((line) => html`<li>${line}</li>`)}</ol></details>`
          : nothing
      }`;
  };

  const section = (n: number, title: string, content: unknown, note = '') =>
    html`<section class="vvs"><h3><i>${n}</i>${title}${note ? html`<small>${note}</small>` : nothing}</h3>${content}</section>`;

  const info = () => {
    // The time comes from the list alone, without the voice, hence the remark that it may get
    // longer.
    const { total, n } = shortsTiming(format, maker.list);
    const longer = voice.on ? ' (longer with the voice)' : '';
    return `${n} clips · about ${formatTime(total, 0)}${longer} · 9:16`;
  };

  // A function rather than finished markup, so that each update draws the present state. Key
  // presses bubble up from all fields to the one handler on the left column; the preview button
  // lies outside it.
  const body = () => html`<div class="vvm"><div class="vvl" @keydown=${pressed}>
      ${section(1, 'Pick a look', html`<div class="chips" role="group" aria-label="Look">${looks()}</div>`)}
      ${section(2, 'Type your list, or let the AI come up with one', listStep())}
      ${section(
        3,
        'Clips',
        html`<div class="btnrow"><button class="btn" id="vvFind" ?disabled=${maker.isSearching} @click=${findClips}>${icon('lib')}Find stock clips for me</button>
          <button class="btn" id="vvOwn" @click=${() => void maker.useOwn()}>${icon('insfile')}Use my own</button></div>
          <p class="note" role="status">${clipsLine(maker)}</p>`,
      )}
      ${section(4, 'Voiceover', voiceStep(), 'optional')}
    </div>
    <div class="vvp"><button class="short" aria-label=${player.isPlaying ? 'Pause the preview' : 'Play the preview'} @click=${() => {
      player.toggle();
      dialog?.update();
    }}><canvas width="360" height="640"></canvas></button>
      <div class="bar"><i></i></div><p>${info()}</p></div></div>`;

  dialog = openDialog({
    title: format.name,
    workshop: true,
    width: 920,
    body,
    buttons: [
      {
        label: 'Back',
        cls: 'left',
        // This dialog closes before the list of formats opens, so its preview has stopped by then.
        onClick(close) {
          close();
          back();
        },
      },
      { label: 'Make my video', cls: 'primary', onClick: make },
    ],
    onClose() {
      player.stop();
      sample.stop();
      // Another dialog may already have taken over the same maker, and its handler has to stay.
      // Without the comparison, a late close would cut that dialog off from changes.
      if (maker.changed === changed) maker.changed = () => {};
    },
  });
  // Possible only now, as the canvas that the player draws on exists once the dialog is open.
  player.start(dialog.ov);
  const { ov } = dialog;
  // Unless somebody was quicker.
  const selectTitle = () => !query('input:focus', ov) && query<HTMLInputElement>('#vvTitle', ov)?.select();
  // Skipped on touch screens, where a focused field would bring up the keyboard over the dialog.
  if (!isTouchScreen()) setTimeout(selectTitle, SELECT_MS);
  return ov;
}
