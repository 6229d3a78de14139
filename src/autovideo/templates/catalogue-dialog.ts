/** The dialog in which templates are found, and one's own are kept. */
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import {
  type DialogHandle,
  icon,
  listen,
  openDialog,
  optionsHtml,
  promptText,
  query,
  showToast,
  tileKeys,
} from '../../shell';
import { aspectParts, vPause } from '../../video/core';
import { type CardActions, tplCard } from './card';
import { CardPreviews } from './card-preview';
import { TP_ALL, videoTemplateCategories } from './catalogue';
import { findTemplates, type TemplateSearch } from './catalogue/find';
import { vTemplateFromProject } from './from-project';
import { templateKinds } from './kinds';
import { tplCopyLink } from './links';
import { tooMuchIn } from './read-template';
import type { VideoTemplate } from './record';
import { forgetTemplate, keepTemplate, newTemplateId, tplSavedList } from './saved';
import { tplStockFill } from './stock-fill';
import './templates.css';
import { tplUseDialog } from './use-dialog';

/**
 * The first drawing stops at 120 cards, and each "Show more" adds 240: 120, 360, 600.
 */
const FIRST_CARDS = 120;
const MORE_CARDS = 240;

const SHAPES = [
  ['', 'Any shape'],
  ['9:16', 'Vertical 9:16'],
  ['16:9', 'Wide 16:9'],
  ['1:1', 'Square 1:1'],
] as const;

/**
 * All that is needed to open the dialog again as it was: the search and how many cards were shown.
 */
interface Asked extends TemplateSearch {
  shown: number;
}

const NOTHING_ASKED: Asked = { category: 'All', words: '', shape: '', shown: FIRST_CARDS };

/** A card's name and line, in parts of its width. */
const WORDS_HIGH = 0.35;

/** For phones: each card joins the shorter column, so that none moves when more come. */
function inTwo(templates: readonly VideoTemplate[]): readonly VideoTemplate[][] {
  // Each template goes where less height has piled up, and to the left when both are equal. A 9:16
  // card counts 1.78 + 0.35 = 2.13, a 16:9 card 0.56 + 0.35 = 0.91. After one tall card on the
  // left, three wide ones go to the right (2.74), and the next goes left again. Only earlier
  // templates decide, so the order must stay the same when more are added.
  const columns: VideoTemplate[][] = [[], []];
  const heights = [0, 0];
  for (const template of templates) {
    const shorter = heights[1]! < heights[0]! ? 1 : 0;
    const [width, height] = aspectParts(template.aspect ?? '16:9');
    columns[shorter]!.push(template);
    heights[shorter]! += height / width + WORDS_HIGH;
  }
  return columns;
}

/** `before` brings the dialog back as it was, with what was typed. */
export function vTemplates(before: Asked = NOTHING_ASKED): void {
  vPause();
  const all = TP_ALL();
  const previews = new CardPreviews();
  let asked = { ...before };
  let saved = tplSavedList();
  let pressed: string | null = null;
  // Read at each drawing to choose between two columns and a plain grid.
  const narrow = matchMedia('(max-width: 45rem)');

  const ask = (change: Partial<Asked>) => {
    // The order of the spreads matters: a new search goes back to the first 120 cards, while "Show
    // more" brings its own `shown`, which overrides that.
    asked = { ...asked, shown: FIRST_CARDS, ...change };
    pressed = null;
    dialog.update();
    // New results start at the top; with "Show more" the user stays where they were reading.
    if (!('shown' in change)) query('.vtb', dialog.ov)?.scrollTo({ top: 0 });
  };
  // Reads `asked` when it is called, so it brings back the latest search, not the one the dialog
  // opened with.
  const again = () => vTemplates(asked);
  // A function, because each drawing needs the present value of `pressed`; an object made once
  // would keep the first.
  const actions = (): CardActions => ({
    previews,
    pressed,
    press({ id }) {
      // The drawing has to come before the query below, which finds the card by the class that
      // `pressed` gives it.
      pressed = id;
      dialog.update();
      // Its buttons lie at its foot.
      query('.vtc.on', dialog.ov)?.scrollIntoView({ block: 'nearest' });
    },
    useOwn(template) {
      dialog.close();
      tplUseDialog(template);
    },
    useStock(template) {
      dialog.close();
      // `again` lets the stock search lead back to this dialog with the same search.
      void tplStockFill(template, again);
    },
    copyLink: (template) => void tplCopyLink(template),
    remove(template) {
      // Forgetting hands back the function that undoes it. Either way `saved` must be read anew,
      // since it is only this dialog's copy of the list.
      const bringBack = forgetTemplate(template);
      const show = () => {
        saved = tplSavedList();
        dialog.update();
      };
      show();
      const undo = () => {
        bringBack();
        show();
      };
      showToast(`“${template.name}” deleted`, '', { label: 'Undo', fn: undo });
    },
  });

  const save = async () => {
    const made = vTemplateFromProject();
    // Both checks come before the question for a name, so nobody types one for a template that
    // can't be saved.
    if (made.slots.length === 0) {
      showToast('Edit a video first, then save it as a template.');
      return;
    }
    const tooMuch = tooMuchIn(made);
    if (tooMuch) {
      showToast(tooMuch, 'warn');
      return;
    }
    const name = await promptText('Template name', made.name);
    // Without a name, `template` stays falsy and nothing is kept. Otherwise the new id replaces
    // the one in `made`, so that saving twice gives two templates.
    const template = name && { ...made, name, id: newTemplateId() };
    const isKept = template && keepTemplate(template);
    // Opens afresh in every case, with nothing asked, because "My templates" shows only then. It
    // comes before the messages, since a dialog that opens takes them away.
    vTemplates();
    if (!template) return;
    // The link is made from the template itself, so it is offered even when the browser had no
    // room to keep it.
    const share = { label: 'Copy share link', fn: () => void tplCopyLink(template) };
    if (isKept) showToast('Template saved', '', share);
    else showToast("The template couldn't be kept: this browser has no room left for it.", 'warn', share);
  };

  const head = () => html`<div class="vthead">
    <div class="vtfind"><input type="search" id="vtFind" autocomplete="off" aria-label="Search templates"
        placeholder="Search ${all.length.toLocaleString('en')} templates" .value=${asked.words}
        @input=${(event: Event) => ask({ words: (event.target as HTMLInputElement).value })}>
      <select aria-label="Shape" @change=${(event: Event) =>
        ask({ shape: (event.target as HTMLSelectElement).value })}>${optionsHtml(SHAPES, asked.shape)}</select>
      <button class="btn" id="vtSave" @click=${save}>${icon('star')}Save mine</button></div>
    <div class="chips" role="group" aria-label="Kinds of templates">${videoTemplateCategories().map(
      (category) =>
        html`<button class="chip" aria-pressed=${category === asked.category ? 'true' : 'false'} @click=${() => ask({ category })}>${category}</button>`,
    )}</div></div>`;

  const cards = (templates: readonly VideoTemplate[], mine: boolean) => {
    // Keyed by id, a card keeps its element when the list around it changes, and with it the
    // picture already found for that element.
    const those = (some: readonly VideoTemplate[]) =>
      repeat(
        some,
        ({ id }) => id,
        (template) => tplCard(template, mine, actions()),
      );
    return html`<div class="vtgrid" @keydown=${tileKeys}>${
      narrow.matches ? inTwo(templates).map((some) => html`<div>${those(some)}</div>`) : those(templates)
    }</div>`;
  };

  const banners = () =>
    templateKinds.rows().map(({ banner: { title, text, open } }) => {
      // This dialog closes first, so that what the kind opens doesn't lie over it.
      const go = () => {
        dialog.close();
        open();
      };
      return html`<button class="vtnew" @click=${go}>${icon('bolt')}<span><b>${title}</b><small>${text}</small></span><em>Try it →</em></button>`;
    });

  const body = () => {
    const found = findTemplates(all, asked);
    // With 500 found and 120 shown, 380 are left; at zero or below the button goes away.
    const rest = found.length - asked.shown;
    // Spaces alone count as no words. The shape isn't looked at: banners and own templates stay
    // when only a shape is chosen.
    const isPlain = asked.category === 'All' && !asked.words.trim();
    return html`${head()}<div class="vtb" tabindex="-1">
      ${isPlain ? banners() : nothing}
      ${
        isPlain && saved.length > 0
          ? html`<h3>My templates</h3>${cards(saved, true)}<h3>Templates</h3>`
          : nothing
      }
      ${
        found.length > 0
          ? cards(found.slice(0, asked.shown), false)
          : html`<p class="muted">No templates match. Try another word.</p>`
      }
      ${
        rest > 0
          ? html`<button class="btn vtmore" @click=${() => ask({ shown: asked.shown + MORE_CARDS })}>Show more (${rest.toLocaleString('en')} more)</button>`
          : nothing
      }</div>`;
  };

  // The handlers above use `dialog`, which is set only when this call returns. `body` must not
  // read it directly while drawing, only inside handlers that run later.
  const dialog: DialogHandle = openDialog({
    title: 'Templates',
    width: 980,
    body,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
    onClose() {
      // Stops the playing picture, the observer and the timer for another search, which would
      // otherwise outlive the dialog.
      previews.close();
      stopFollowing();
    },
  });
  // Turning a phone can cross the 45rem limit, so the cards are laid out anew. `onClose` ends this
  // listening.
  const stopFollowing = listen(narrow, 'change', dialog.update);
}
