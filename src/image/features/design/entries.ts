/** Where the panels, menus and the start screen lead to designs from words, other sizes and the brand. */
import { html, type TemplateResult } from 'lit-html';
import { icon, later, selectRow } from '../../../shell';
import {
  type DesignMenuRow,
  FONT_LIST,
  getBrandKit,
  imDesignDialog,
  type LeftSection,
  loadDesignFont,
  type RightSection,
  renderLeftPanel,
  type StartSection,
  saveBrandKit,
} from '../../core';

/**
 * Dynamic imports, so that menus and panels can name these actions without this module importing
 * the code behind them statically.
 */
const sizes = later(() => import('./sizes'));
const brand = later(() => import('./brand'));
const makeSizesDialog = sizes.fn('makeSizesDialog');
export const imMakeSizes = sizes.fn('imMakeSizes');
export const imApplyBrand = brand.fn('imApplyBrand');

export const MORE: readonly DesignMenuRow[] = [
  { id: 'other sizes', order: 110, icon: 'copy', label: 'Make it in other sizes…', run: makeSizesDialog },
  { id: 'apply brand', order: 120, icon: 'star', label: 'Apply my brand', run: imApplyBrand },
  {
    id: 'design it',
    order: 130,
    icon: 'fx_ainr',
    label: 'Design it for me…',
    // Wrapped so that nothing the menu may hand to `run` is taken for a prompt. The button in
    // `LEFT` does the same with its click event.
    run: () => imDesignDialog(),
  },
];

export const PAGE_HELP: RightSection = {
  id: 'page help',
  order: 110,
  // Offered only while the move tool is on and the context has no layers, as both buttons are
  // about the whole design.
  when: ({ layers, tool }) => layers.length === 0 && tool === 'move',
  body: () => html`<button class="btn imwide" id="imSizesB" @click=${makeSizesDialog}>${icon('copy')}Make it in other sizes…</button>
    <button class="btn imwide" id="imBrandB" @click=${imApplyBrand}>${icon('star')}Apply my brand</button>`,
};

function brandFonts(): TemplateResult {
  // Takes the field first and the family second, so that both rows share it.
  const choose = (key: 'heading' | 'body') => (family: string) => {
    // The kit is read again at the time of choosing and spread, so the other font and the rest of
    // the brand survive. "Not set" has an empty value, which is stored as undefined and shown as
    // "Not set" again by the `?? ''` below.
    saveBrandKit({ ...getBrandKit(), [key]: family || undefined });
    // Not waited for: the panel is redrawn at once, whether or not the font has arrived.
    void loadDesignFont(family || undefined);
    renderLeftPanel();
  };
  const kit = getBrandKit();
  const families = [['', 'Not set'] as const, ...FONT_LIST.map((name) => [name, name] as const)];
  return html`<div class="idbrand">${selectRow('imBrandH', 'Headings', families, kit.heading ?? '', choose('heading'))}
    ${selectRow('imBrandT', 'Text', families, kit.body ?? '', choose('body'))}
    <button class="btn imwide" id="imBrandUse" @click=${imApplyBrand}>${icon('star')}Apply my brand to this design</button></div>`;
}

export const LEFT: readonly LeftSection[] = [
  { id: 'brand in use', tab: 'design', order: 950, body: brandFonts },
  {
    id: 'design it',
    tab: 'templates',
    order: 50,
    body: () =>
      html`<button class="btn imwide" id="imDesignB" @click=${() => imDesignDialog()}>${icon('fx_ainr')}Design it for me</button>`,
  },
];

function ask(event: SubmitEvent): void {
  // Otherwise the browser would submit the form itself and leave the page.
  event.preventDefault();
  const field = (event.target as HTMLFormElement).querySelector('input')!;
  // With words the dialog starts planning at once; with an empty field it just opens and waits.
  imDesignDialog(field.value.trim());
}

export const START: StartSection = {
  id: 'design it',
  order: 110,
  // The field takes 600 characters, as many as `imDesignFromPrompt` sends on, so nothing typed
  // here is cut off unnoticed.
  body: () => html`<form class="idask" @submit=${ask}>
    <input type="text" id="imWish" maxlength="600" aria-label="Describe what you want to make"
      placeholder="Describe what you want to make, like: poster for our jazz night on Friday">
    <button class="btn lg">${icon('fx_ainr')}Design it for me</button></form>`,
};
