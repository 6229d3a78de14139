/** The list of all fonts, each in its own letters, beside the button that asked for it. */
import { html, nothing, render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { type Close, clamp, listen, loadStyles, onCloseRequest, query, queryAll } from '../../../shell';
import { FONT_LIST, fontWasAsked, IM_MY_FONTS, plainFamily } from '../../core';
import { type FontCatalogue, findFonts, fontCssUrl, loadFontCatalogue } from './catalogue';

/**
 * Opens a floating list of fonts beside a button and hands the chosen family back through a
 * callback. One list is open at a time, and the module's `open` holds its button and its `close`.
 * Typing, a change of category and the arrival of the catalogue each lead to draw, which renders
 * the popup again and has the observer watch its options, so a font's styles load when its option
 * comes into view. Choosing, Escape or a press outside ends in the inner close, which undoes what
 * opening set up.
 */
const FONT_CATEGORIES = [
  ['', 'All'],
  ['sans-serif', 'Sans'],
  ['serif', 'Serif'],
  ['display', 'Display'],
  ['handwriting', 'Handwriting'],
  ['monospace', 'Mono'],
] as const;

const MOST_SHOWN = 400;
const WIDTH = 320;
const MARGIN = 8;
const GAP = 6;
/** It stands below its button where this much is free, else above. */
const ROOM_BELOW = 360;
const HEIGHT = 420;

/** Families whose names can be shown in their own letters. */
const previewedFonts = new Set<string>();

/**
 * The family is noted before its styles arrive, so a second sight of it starts no second load. A
 * failed load takes it out again, and the next draw that shows it may retry.
 */
function preview(family: string): void {
  if (previewedFonts.has(family) || fontWasAsked(family)) return;
  previewedFonts.add(family);
  loadStyles(fontCssUrl(family, family)).catch(() => previewedFonts.delete(family));
}

/**
 * With 800 px of height and a button from 470 to 500, only 300 are free below, so the list goes
 * above: y is 470 - 6 - 420 = 44, and it ends 6 px over the button. In a window 360 px wide,
 * `left` stays between 8 and 32.
 */
function placeBeside(anchor: HTMLElement, popup: HTMLElement): void {
  const { left, top, bottom } = anchor.getBoundingClientRect();
  const width = Math.min(WIDTH, innerWidth - 2 * MARGIN);
  const isBelow = innerHeight - bottom > ROOM_BELOW;
  const y = isBelow ? bottom + GAP : Math.max(MARGIN, top - GAP - HEIGHT);
  Object.assign(popup.style, {
    width: `${width}px`,
    left: `${clamp(left, MARGIN, innerWidth - width - MARGIN)}px`,
    top: `${y}px`,
    height: `${Math.min(HEIGHT, innerHeight - y - MARGIN)}px`,
  });
}

let open: { readonly anchor: HTMLElement; readonly close: Close } | null = null;

/** The button of an open list closes it. */
export function showFontPicker(anchor: HTMLElement, current: string, pick: (family: string) => void): void {
  // Has to be read before the close below, which sets `open` to null.
  const isAgain = open?.anchor === anchor;
  open?.close();
  if (isAgain) return;

  let catalogue: FontCatalogue | null = null;
  let category = '';
  let words = '';
  const popup = document.createElement('div');
  popup.className = 'fpop';
  popup.setAttribute('role', 'dialog');
  popup.setAttribute('aria-label', 'Choose a font');
  document.body.append(popup);
  placeBeside(anchor, popup);

  const inView = new IntersectionObserver((entries) => {
    for (const { isIntersecting, target } of entries) {
      if (!isIntersecting) continue;
      inView.unobserve(target);
      preview((target as HTMLElement).dataset['font']!);
    }
  });

  // Closing comes first, so that the focus is back on the button before the caller's code runs.
  function choose(family: string): void {
    close();
    if (!FONT_LIST.includes(family)) FONT_LIST.push(family);
    pick(family);
  }

  function option(family: string) {
    return html`<button role="option" data-font=${family} aria-selected=${family === current}
      style="font-family:'${plainFamily(family)}',var(--sans)" @click=${() => choose(family)}><span>${family}</span>${
        family in IM_MY_FONTS ? html`<small>Yours</small>` : nothing
      }</button>`;
  }

  // Until the catalogue is there an empty map stands in for it, so own and usual fonts can be
  // listed at once. Options are keyed by family, which lets a button keep its element when the
  // list is filtered.
  function list() {
    const own = Object.keys(IM_MY_FONTS);
    const found = findFonts({ own, usual: FONT_LIST, catalogue: catalogue ?? new Map(), category, words });
    if (found.length === 0) {
      return html`<p class="note">${catalogue ? 'No fonts match.' : 'Loading fonts…'}</p>`;
    }
    return html`${repeat(found.slice(0, MOST_SHOWN), (family) => family, option)}${
      found.length > MOST_SHOWN
        ? html`<p class="note">Showing ${MOST_SHOWN} of ${found.length}. Search to find more.</p>`
        : nothing
    }`;
  }

  function draw(): void {
    const focused = document.activeElement as HTMLElement | null;
    render(
      html`<input type="search" placeholder="Search fonts" aria-label="Search fonts" @input=${({
        target,
      }: Event) => {
        words = (target as HTMLInputElement).value;
        drawFromTop();
      }}>
        <div class="chips" role="group" aria-label="Kinds of fonts">${FONT_CATEGORIES.map(
          ([value, label]) =>
            html`<button class="chip ${value === category ? 'on' : ''}" aria-pressed=${value === category} @click=${() => {
              category = value;
              drawFromTop();
            }}>${label}</button>`,
        )}</div>
        <div class="fplist" role="listbox" aria-label="Fonts">${list()}</div>`,
      popup,
    );
    // Rendering adds and drops buttons, so watching starts afresh. Options seen before are
    // reported again, but preview returns early for them.
    inView.disconnect();
    for (const shown of queryAll('[data-font]', popup)) inView.observe(shown);
    // A font that moves to another place in the list loses the focus, and keys would go to the editor.
    if (popup.contains(focused)) focused?.focus({ preventScroll: true });
  }

  // For a changed search or category. The redraw after the catalogue loads calls draw itself and
  // so leaves the scroll position alone.
  function drawFromTop(): void {
    draw();
    query('.fplist', popup)!.scrollTop = 0;
  }

  /** Arrow keys move from the search into the list; the editor's shortcuts wait until it has gone. */
  function pressKey(event: KeyboardEvent): void {
    event.stopPropagation();
    const { key, target } = event;
    const fonts = queryAll('[data-font]', popup);
    // This is -1 in the search field, so ArrowDown there goes to fonts[0]. ArrowUp on the first
    // font finds nothing at -1 and falls back to the field.
    const at = fonts.indexOf(target as HTMLElement);
    const isInSearch = target instanceof HTMLInputElement;
    if (key === 'Escape') close();
    else if (key === 'Enter' && isInSearch) fonts[0]?.click();
    else if (key === 'ArrowDown' && (isInSearch || at >= 0)) fonts[at + 1]?.focus();
    else if (key === 'ArrowUp' && at >= 0) (fonts[at - 1] ?? query('input', popup))?.focus();
    else return;
    event.preventDefault();
  }

  function close(): void {
    // Does nothing for a list that is already closed or has been replaced, so it may be called
    // more than once.
    if (open?.close !== close) return;
    open = null;
    for (const stop of stopListening) stop();
    inView.disconnect();
    // Asked before the popup is removed, since removal takes the focus away from anything inside
    // it.
    const hadFocus = popup.contains(document.activeElement);
    popup.remove();
    if (hadFocus) anchor.focus({ preventScroll: true });
  }

  const stopListening = [
    onCloseRequest(close),
    listen(popup, 'keydown', pressKey),
    listen(
      window,
      'pointerdown',
      ({ target }) => {
        // A press on the button is left to the button: closing here would make its click open the
        // list again.
        if (!popup.contains(target as Node) && !anchor.contains(target as Node)) close();
      },
      { capture: true },
    ),
    listen(window, 'hashchange', close),
    // A phone's keyboard takes room away as well.
    listen(window, 'resize', () => placeBeside(anchor, popup)),
  ];
  open = { anchor, close };
  draw();
  // Null when the current font isn't among the options drawn. On a touch screen nothing is focused
  // then.
  const chosen = query('[aria-selected="true"]', popup);
  chosen?.scrollIntoView({ block: 'center' });
  // In the search field, a finger's press would bring up the keyboard, which covers the list.
  const first = matchMedia('(pointer: coarse)').matches ? chosen : query('input', popup);
  first?.focus({ preventScroll: true });
  void loadFontCatalogue().then((loaded) => {
    catalogue = loaded;
    if (open?.close === close) draw();
  });
}
