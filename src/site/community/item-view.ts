/** One shared item: what it is, and what can be done with it. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { counted } from '../../base';
import { playButton } from './browse';
import { hasEditors } from './editors';
import { ageText, apart, joined, KIND_NAMES, lengthText, sizeText, usesText } from './kinds';
import type { Panel } from './panel-state';
import { icon, kindIcon, spinner, sureButton } from './parts';
import { adminKey, api, type CommunityItem, fileOf, thumbOf } from './service';
import { toast } from './toast';
import { ACTIONS, USE } from './use';

/** Which of its buttons is at work. */
let running = '';

/** An editor may come up for it, beneath the window. */
export const isBeingUsed = () => running !== '';

/**
 * Runs one action from click to result. "running" belongs to the module, not to the panel, so
 * while one action works the buttons of every item are disabled.
 */
async function use(panel: Panel, item: CommunityItem, to: string): Promise<void> {
  running = to;
  panel.note = '';
  panel.player.stop();
  // Drawn after "running" is set and before the wait, or the spinner wouldn't show.
  panel.draw();
  try {
    const told = await USE[item.kind](item, to);
    // Null means that nothing was done, so nothing is reported or noted. The finally block still
    // runs and frees the buttons.
    if (told === null) return;
    // Not awaited, and a failure is dropped: the item has been used already, and people shouldn't
    // be told otherwise.
    api(`use/${item.id}`, {}).catch(() => {});
    // A window closes to uncover the editor, so its words go into a toast; a page stays and shows
    // them as a note. An empty answer becomes "Done."
    if (panel.isWindow) {
      panel.close();
      toast(told || 'Done.');
    } else panel.note = told || 'Done.';
  } catch {
    toast('That didn’t work. Try again.', 'warn');
  } finally {
    running = '';
    panel.draw();
  }
}

function preview(panel: Panel, item: CommunityItem): TemplateResult {
  const { kind, meta, title } = item;
  // An image is shown by its own file, other kinds by their thumbnail.
  const thumb = kind === 'image' ? fileOf(item) : thumbOf(item);
  if (thumb)
    return html`<div class="pic ${kind === 'image' ? 'see' : ''}"><img src=${thumb} alt=${title}></div>`;
  // Without a picture there is an icon with a play button, and the length if known, else the
  // tempo: 42 seconds read "0:42", and a beat without a length "90 BPM".
  return html`<div class="pic thumb ${kind}">${kindIcon(kind)}<span class="now">${playButton(panel, item)}${lengthText(meta.dur) || (meta.bpm ? `${meta.bpm} BPM` : '')}</span></div>`;
}

function actions(panel: Panel, item: CommunityItem): TemplateResult {
  const { id, kind, meta } = item;
  const size = `(${sizeText(item.size)})`;
  const label = kind === 'look' ? `Download the .cube file ${size}` : `Download ${size}`;
  // Designs, beats, melodies and looks made of settings get no download link, only the buttons
  // that use them.
  const isFile = kind === 'image' || kind === 'sound' || (kind === 'look' && meta.look !== 'grade');
  // Beside the editors there is a button for each action, the first one standing out. Elsewhere a
  // link leads to the app, where openFromAddress reads the id and opens the item.
  const uses = hasEditors()
    ? ACTIONS[kind].map(
        ([to, text], i) =>
          html`<button class="btn ${i === 0 ? 'primary' : ''}" ?disabled=${running !== ''} @click=${() => use(panel, item, to)}>${running === to ? spinner : nothing}${text}</button>`,
      )
    : html`<a class="btn primary" href="/?community=${id}">Use it in Velmoran</a>`;
  return html`<div class="acts">${uses}${isFile ? html`<a class="btn" href=${fileOf(item)} download>${label}</a>` : nothing}</div>`;
}

/**
 * Lasts until the page is loaded again; it keeps the thanks in place of the button when the item
 * is opened once more.
 */
const reported = new Set<string>();

async function report(panel: Panel, id: string, button: HTMLButtonElement): Promise<void> {
  // Prevents a second report while this one is sent. Only a failure enables the button again,
  // since success draws the thanks instead.
  button.disabled = true;
  try {
    await api(`report/${id}`, {});
    reported.add(id);
    panel.draw();
  } catch {
    button.disabled = false;
    toast('Couldn’t send the report. Try again.', 'warn');
  }
}

/**
 * itemView offers this only where adminKey holds a key.
 */
async function deleteForAll(panel: Panel, id: string, button: HTMLButtonElement): Promise<void> {
  button.disabled = true;
  try {
    await api(`delete/${id}`, {});
    const state = panel.browsing;
    // Taken out of the list already loaded, so that going back doesn't show it again.
    state.items = state.items.filter((one) => one.id !== id);
    panel.back();
    toast('Deleted. It’s gone for everyone.');
  } catch {
    button.disabled = false;
    toast('Couldn’t delete it. Open your private link again on this device.', 'warn');
  }
}

/**
 * Builds the view afresh at each draw from "running", "reported" and the panel's note, so a change
 * to any of these shows only after panel.draw().
 */
export function itemView(panel: Panel, item: CommunityItem): TemplateResult {
  const { at, author, desc, id, kind, meta, tags, title, uses } = item;
  // Needs both sides; with one missing or 0 no size is given.
  const size = meta.w && meta.h ? `${meta.w} × ${meta.h}` : '';
  const parts = kind === 'melody' && meta.parts ? counted(meta.parts, 'part') : '';
  // panel.back is handed over bare, and lit-html doesn't call it with the panel as "this", so it
  // must work without.
  return html`<button class="btn ghost cmback" @click=${panel.back}>${icon('chevl')}Back</button>
    <div class="cmtwo">${preview(panel, item)}
      <div class="side"><p class="meta">${joined(KIND_NAMES[kind][0], size, parts)}</p><h3>${title}</h3>${desc ? html`<p class="desc">${desc}</p>` : nothing}
        ${actions(panel, item)}${panel.note ? html`<p class="note good" role="status">${icon('check')}${panel.note}</p>` : nothing}
        <p class="meta">${joined(author && `Shared by ${apart(author)}`, ageText(at), usesText(uses))}</p>
        ${tags.length > 0 ? html`<div class="tags">${tags.map((tag) => html`<span>${tag}</span>`)}</div>` : nothing}
        <p class="hint">Free to use for anything, also commercially. Shared under CC0 by its maker. ${
          reported.has(id)
            ? html`<span role="status">Thanks, we’ll take a look.</span>`
            : sureButton({
                label: 'Report a problem',
                sure: 'Report it as inappropriate or not theirs? Click again to confirm',
                classes: 'lnk',
                run: (button) => report(panel, id, button),
              })
        }</p>
        ${
          adminKey.get()
            ? html`<p>${sureButton({
                label: 'Delete for everyone',
                sure: 'Delete it for good? Click again',
                classes: 'btn danger',
                run: (button) => deleteForAll(panel, id, button),
              })}</p>`
            : nothing
        }
      </div></div>`;
}
