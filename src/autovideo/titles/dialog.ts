/** The dialog of title styles: a press puts one at the playhead. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { type DialogHandle, icon, isTouchScreen, openDialog, query, tileKeys } from '../../shell';
import { vAddText, vPause } from '../../video/core';
import { vAddTemplate } from '../../video/tools';
import { loadLookFont, textLook } from '../text-look';
import { allTitleStyles, findTitles, TITLE_CATEGORIES, type TitleFields, type TitleStyle } from './styles';
import './titles.css';

/**
 * Font sizes in CSS pixels for the sample on a card. They apply to the preview; the style itself
 * keeps its size key.
 */
const PIXELS = { s: 13, m: 17, l: 22, xl: 28 } as const;

/**
 * Inline CSS for a card's sample. The font size comes after what textLook gives, so it wins if
 * both set one; a style without a size gets 18px. A rotation is added when it isn't 0: rot=-8
 * gives ";rotate:-8deg".
 */
export function titleStyleCss(fields: TitleFields): string {
  const turn = fields.xf?.rot ? `;rotate:${fields.xf.rot}deg` : '';
  return `${textLook(fields)};font-size:${fields.size ? PIXELS[fields.size] : 18}px${turn}`;
}

export function titleStylesDialog(): void {
  vPause();
  let category: string = 'All';
  let words = '';
  /** Fonts come for the cards that show. */
  const shown = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries) {
      if (isIntersecting) loadLookFont((target as HTMLElement).dataset['font']);
    }
  });
  // The change must come before the update, because body reads category and words while it
  // renders. Scrolling back to the top shows the first matches rather than the old place in
  // another list.
  const ask = (change: () => void) => {
    change();
    dialog.update();
    query('.tsb', dialog.ov)?.scrollTo({ top: 0 });
  };
  // Gives a click handler that closes the dialog before it does the work, for the cards and for
  // plain text alike.
  const add = (work: () => void) => () => {
    dialog.close();
    work();
  };
  /** The dialog uses its cards again for other styles: only asked anew, the observer tells about them again. */
  const watch = (element?: Element) => {
    if (!element) return;
    shown.unobserve(element);
    shown.observe(element);
  };
  // The arrow function inside ref is new at each render, so lit-html calls it again for a card
  // that it reuses. Passing watch itself would report an element just once, and the fonts of later
  // styles could stay unloaded.
  const card = ([name, fields]: TitleStyle): TemplateResult =>
    html`<button class="tsc" title=${name} data-font=${fields.font ?? ''} ${ref((element) => watch(element))}
      @click=${add(() => vAddTemplate(fields))}><span class="tsp"><span style=${titleStyleCss(fields)}>${fields.text || name}</span></span><b>${name}</b></button>`;
  const body = () => {
    const found = findTitles(category, words);
    return html`<div class="tsh"><div class="btnrow">
        <input type="search" autocomplete="off" aria-label="Search title styles" placeholder="Search ${allTitleStyles().length} title styles"
          .value=${words} @input=${(event: Event) =>
            ask(() => {
              words = (event.target as HTMLInputElement).value;
            })}>
        <button class="btn" @click=${add(() => vAddText())}>${icon('text')}Plain text</button></div>
      <div class="chips" role="group" aria-label="Kinds of titles">${TITLE_CATEGORIES.map(
        (one) =>
          html`<button class="chip" aria-pressed=${one === category ? 'true' : 'false'} @click=${() =>
            ask(() => {
              category = one;
            })}>${one}</button>`,
      )}</div></div>
      <div class="tsb" tabindex="-1" @keydown=${tileKeys}>${
        found.length > 0 ? found.map(card) : html`<p class="muted">No styles match.</p>`
      }</div>`;
  };
  // The handlers above use this constant before its declaration, which works because they run on
  // later events. body must not touch it, as it may run while openDialog is still at work.
  const dialog: DialogHandle = openDialog({
    title: 'Add text',
    width: 900,
    body,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
    onClose: () => shown.disconnect(),
  });
  // The keyboard of a touch screen would cover the styles.
  if (isTouchScreen()) query('.tsb', dialog.ov)?.focus();
}
