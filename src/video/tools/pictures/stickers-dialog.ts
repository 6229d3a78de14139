/** "Stickers and effects": emoji and icons to search for, quick emoji, and particles. */
import { html, type TemplateResult } from 'lit-html';
import * as v from 'valibot';
import { type IconId, iconAddress, iconName, searchIcons } from '../../../library';
import { byId, isCancel, openDialog, readSetting, writeSetting } from '../../../shell';
import { vAddText } from '../../core';
import { EMOJI_STICKERS } from './emoji';
import { addParticles } from './particle-layer';
import { PARTICLE_KINDS } from './particles';
import { importStickerIcon, STICKER_MOTIONS, type StickerMotion } from './stickers';

/**
 * The first part goes to searchIcons as it is, several sets joined by commas. The first row is the
 * one chosen at the start.
 */
const STICKER_SETS = [
  ['fluent-emoji-flat,noto', 'Emoji'],
  ['fluent-emoji-flat', 'Flat emoji'],
  ['noto', 'Noto emoji'],
  ['ph,tabler,lucide,mdi,material-symbols', 'Icons'],
] as const;

const STICKER_WORDS = [
  ...['fire', 'heart', 'laugh', 'star', 'party', 'thumbs up', 'clap', 'eyes', 'money', 'rocket', 'crown'],
  ...['skull', 'cry', 'cool', 'arrow', 'check', 'sparkles', 'lightning', 'gift', 'music', 'camera', 'food'],
  ...['pizza', 'cat', 'dog', 'sun', 'rain', 'christmas', 'halloween', 'trophy'],
] as const;

const SETTING = 'velmoran.stm';
const GREY = '#e9edf2';
/**
 * Built from the list of motions, so a motion added there is accepted here as well.
 */
const Motion = v.picklist(STICKER_MOTIONS.map(([key]) => key));

/**
 * Shared by all openings of the dialog. The chosen set outlives a closing; the rest is reset on
 * opening.
 */
const state = {
  query: '',
  set: STICKER_SETS[0][0] as string,
  found: null as readonly IconId[] | null,
  failed: false,
};

export function stickersEffectsDialog(): void {
  let motion: StickerMotion = readSetting(SETTING, Motion, 'pop');
  let search: AbortController | null = null;
  Object.assign(state, { query: '', found: null, failed: false });
  // Must not run before openDialog has returned, as dialog is only assigned at the end of this
  // function.
  const draw = () => dialog.update();

  // Only the latest search may write its outcome to the state: each call aborts the one before. An
  // empty query just clears the results, and the suggested words come back.
  async function find(query: string): Promise<void> {
    search?.abort();
    search = new AbortController();
    const { signal } = search;
    // A query with neither results nor a failure is what results() shows as "Searching…", hence
    // the drawing before the wait.
    Object.assign(state, { query, found: null, failed: false });
    draw();
    if (!query) return;
    try {
      const found = await searchIcons(query, state.set, 160, signal);
      // An aborted search may still deliver; its icons belong to an older query or set.
      if (!signal.aborted) state.found = found;
    } catch (error) {
      // Being replaced or cancelled is no failure, and the state may already belong to the next
      // search.
      if (signal.aborted || isCancel(error)) return;
      state.failed = true;
    }
    draw();
  }

  // A row of buttons of which one is pressed, used for both the sets and the motions. It keeps no
  // choice itself: choose has to store the key and redraw.
  function chips<K extends string>(
    id: string,
    name: string,
    choices: readonly (readonly [K, string])[],
    current: string,
    choose: (key: K) => void,
  ): TemplateResult {
    return html`<div class="chips" id=${id} role="group" aria-label=${name}>${choices.map(
      ([key, label]) =>
        html`<button type="button" class="chip ${key === current ? 'on' : ''}" aria-pressed=${key === current}
          @click=${() => choose(key)}>${label}</button>`,
    )}</div>`;
  }

  // The order of the checks matters: a failed search also leaves found at null, and would seem to
  // search forever if that were asked first.
  function results(): unknown {
    if (!state.query) {
      return html`<div class="chips">${STICKER_WORDS.map(
        (word) => html`<button type="button" class="chip" @click=${() => void find(word)}>${word}</button>`,
      )}</div>`;
    }
    if (state.failed) return html`<p class="hint">Couldn't search right now. Check your connection.</p>`;
    if (!state.found) return html`<p class="hint">Searching…</p>`;
    if (state.found.length === 0) return html`<p class="hint">Nothing found. Try another word.</p>`;
    return state.found.map(
      (id) =>
        html`<button type="button" class="sticker" title=${iconName(id)} aria-label=${iconName(id)} @click=${() => {
          dialog.close();
          void importStickerIcon(id, motion);
        }}><img src=${iconAddress(id, GREY)} width="40" height="40" loading="lazy" alt=""></button>`,
    );
  }

  function addEmoji(text: string): void {
    dialog.close();
    // Emoji are added as text, which gets only a still or a popping entrance here: "spin" also
    // becomes "pop".
    const anim = motion === 'none' ? 'none' : 'pop';
    vAddText({ text, size: 'xl', style: 'plain', anim, dur: 2.5, sticker: true });
  }

  // Called anew for each update, so it reads the current state and motion. Lit sets the field's
  // value only when the query differs from the last one rendered, so words typed but not yet sent
  // survive a change of motion. Choosing another set repeats the last query sent, not what stands
  // in the field.
  const content = () => html`
    <form id="stF" class="searchrow" @submit=${(event: Event) => {
      event.preventDefault();
      void find(byId<HTMLInputElement>('stQ').value.trim());
    }}><input type="search" id="stQ" placeholder="Search thousands of emoji and icons" aria-label="Search stickers" .value=${state.query}>
      <button class="btn primary">Search</button></form>
    ${chips('stSets', 'Sets', STICKER_SETS, state.set, (set) => {
      state.set = set;
      void find(state.query);
    })}
    <div class="field"><div class="frow"><span>Motion</span></div>${chips(
      'stMo',
      'Motion',
      STICKER_MOTIONS,
      motion,
      (key) => {
        motion = key;
        writeSetting(SETTING, key);
        draw();
      },
    )}</div>
    <div id="stGrid" aria-live="polite">${results()}</div>
    <h3>Quick emoji (text)</h3>
    <div id="stEmoji">${EMOJI_STICKERS.map(
      (emoji) => html`<button type="button" class="sticker" @click=${() => addEmoji(emoji)}>${emoji}</button>`,
    )}</div>
    <h3>Particles</h3>
    <div class="chips">${Object.entries(PARTICLE_KINDS).map(
      ([key, { label }]) =>
        html`<button type="button" class="chip" @click=${() => {
          dialog.close();
          addParticles(key);
        }}>${label}</button>`,
    )}</div>`;

  const dialog = openDialog({
    title: 'Stickers and effects',
    body: content,
    width: 720,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
    // Nobody is left to see the results of a search still running.
    onClose: () => search?.abort(),
  });
}
