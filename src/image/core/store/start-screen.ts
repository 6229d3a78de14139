/** The start screen: the saved designs, the sizes that designs begin with, and photos to edit. */
import { html, nothing, type TemplateResult } from 'lit-html';
import {
  byId,
  clamp,
  confirmDialog,
  fieldRow,
  gently,
  icon,
  openDialog,
  partsAt,
  showToast,
} from '../../../shell';
import { DESIGN_SIZES, LEAST_SIDE, MOST_SIDE } from '../content/sizes';
import { openDesign } from '../document';
import { imOpenProject, imStartDoc, placesOfDesigns, renderStartScreen, showDesignEditor } from '../operations';
import { IM } from '../state';
import { type StartSection, savedDesignButtons, startButtons } from '../tables/panels';
import type { DesignIndexEntry } from '../types';
import { savedDesigns } from './designs';
import { forgetOpenDesign } from './open';
import { pickPhotos } from './pick-photos';
import { keeper } from './save';

/**
 * Stands in for a custom side that is empty, zero or no number.
 */
const USUAL_SIDE = 1080;

/**
 * Shared by the cards and openCard. readRecent replaces the whole list, and whoever draws the
 * section afterwards sees the new one.
 */
let recent: readonly DesignIndexEntry[] = [];

/** Completes when the list is as the store has it. When that can't be read, the one from before stays. */
export async function readRecent(): Promise<void> {
  const entries = await savedDesigns.list().catch(() => recent);
  // Newest first, in a new array: the one that list() gave keeps its order.
  recent = entries.toSorted((a, b) => b.updated - a.updated);
}

/**
 * A design that isn't open gets loaded. One that is open is only shown again, with its state in
 * memory, unless the cloud has a newer one: then it is loaded anew, and the editor is shown only
 * if that succeeds.
 */
async function openCard(id: string): Promise<void> {
  // What has come from another device may not show yet.
  await readRecent();
  // An id that isn't in the list counts as newest, so an open design isn't loaded again just
  // because its entry is missing.
  const isNewest = !recent.find((entry) => entry.id === id)?.cloudNewer;
  if (id !== IM.pid || !openDesign()) await imOpenProject(id);
  else if (isNewest || (await imOpenProject(id))) showDesignEditor(true);
}

/**
 * Nothing happens until the user agrees. After that the screen is drawn again whether or not the
 * removal worked.
 */
async function deleteDesign({ id }: DesignIndexEntry): Promise<void> {
  const where = `It will be removed from ${placesOfDesigns()}.`;
  if (!(await confirmDialog('Delete this design?', where, 'Delete'))) return;
  try {
    // The removal takes time, so its answer alone isn't enough: only while IM.pid is still null is
    // there no other design that would be forgotten by mistake.
    const wasOpen = await keeper.remove(id);
    // Another one may have been opened meanwhile.
    if (wasOpen && IM.pid === null) forgetOpenDesign();
  } catch {
    showToast("Couldn't delete that design.", 'warn');
  }
  await renderStartScreen();
}

const day = (time: number) => new Date(time).toLocaleDateString(undefined, { day: 'numeric', month: 'short' });

/**
 * The picture may be an empty string, which is what the keeper notes when drawing it fails. The
 * card then keeps its empty frame.
 */
function card(entry: DesignIndexEntry): TemplateResult {
  const { id, name, w, h, updated, thumb } = entry;
  return html`<div class="imcard" data-id=${id}>
    <button class="imopen" @click=${() => openCard(id)}>
      <span class="impic">${thumb ? html`<img src=${thumb} alt="" draggable="false">` : nothing}</span>
      <b>${name || 'Untitled design'}</b><small>${w} × ${h} · ${day(updated)}</small>
    </button>
    <button class="btn icon imdel" title="Delete" aria-label="Delete ${name || 'Untitled design'}"
      @click=${() => deleteDesign(entry)}>${icon('del')}</button>
  </div>`;
}

const SIZE_BOX_PX = 44;

/**
 * The longer side fills the box and the other keeps the proportion: 1080 × 1350 gives a factor of
 * 44 / 1350, so about 35 × 44 px.
 */
function sizeButton([name, w, h]: (typeof DESIGN_SIZES)[number], index: number): TemplateResult {
  const factor = SIZE_BOX_PX / Math.max(w, h);
  return html`<button class="imsz" data-sz=${index} @click=${() => imStartDoc(w, h, name)}>
    <span class="impic"><i style="width:${w * factor}px;height:${h * factor}px"></i></span>
    <b>${name}</b><small>${w} × ${h}</small>
  </button>`;
}

/**
 * currentTarget is the button even when the click lands on the icon in it, and its parent is the
 * row that holds the strip.
 */
function scrollStrip(event: Event): void {
  const button = event.currentTarget as HTMLElement;
  const strip = button.parentElement!.querySelector('.imstrip')!;
  // A click moves by 80% of what is visible, so that some of it stays in view: in a strip 1000 px
  // wide, 800 px on and 200 px kept. The sign comes from data-scroll.
  strip.scrollBy({ left: Number(button.dataset['scroll']) * strip.clientWidth * 0.8, behavior: gently() });
}

/** A row that goes on beyond the window, with buttons for those who have no wheel that turns sideways. */
function strip(id: string, content: unknown): TemplateResult {
  // The button that goes back must stay the first of the two: updateScrollButtons tells them apart
  // by their order.
  return html`<div class="imrow">
    <button class="btn icon imrowb" data-scroll="-1" title="Back" aria-label="Back" @click=${scrollStrip}>${icon('chevl')}</button>
    <div class="imstrip fades" id=${id} @scroll=${updateScrollButtons}>${content}</div>
    <button class="btn icon imrowb" data-scroll="1" title="More" aria-label="More" @click=${scrollStrip}>${icon('chevr')}</button>
  </div>`;
}

/**
 * Scroll positions can be fractions while the widths are rounded, so the end of a row may never
 * come out as exactly 0.
 */
const NEARLY_PX = 4;

/** Each row offers only the ways in which there is more of it. */
export function updateScrollButtons(): void {
  for (const row of byId('imStart').querySelectorAll('.imrow')) {
    const shown = row.querySelector('.imstrip')!;
    // What is still hidden on the right: 1500 px of content, 1000 shown and 498 scrolled leave 2,
    // which counts as the end. A row that fits leaves 0 on both sides and shows neither button.
    const left = shown.scrollWidth - shown.clientWidth - shown.scrollLeft;
    const [back, more] = row.querySelectorAll<HTMLElement>('.imrowb');
    back!.hidden = shown.scrollLeft < NEARLY_PX;
    more!.hidden = left < NEARLY_PX;
  }
}

/**
 * min and max don't keep anyone from typing other numbers, so askSize limits the values again.
 */
const sideField = (id: string, label: string, value: number) =>
  fieldRow(label, html`<input type="number" id=${id} value=${value} min=${LEAST_SIDE} max=${MOST_SIDE}>`, id);

function askSize(): void {
  const { ov } = openDialog({
    title: 'Custom size',
    width: 380,
    body: html`<div class="cols">${sideField('icW', 'Width (px)', 1920)}${sideField('icH', 'Height (px)', 1080)}</div>
      <label class="check"><input type="checkbox" id="icT"> Transparent background</label>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Create',
        cls: 'primary',
        onClick(close) {
          // An empty field becomes 0 and so 1080. A negative number isn't replaced but raised to
          // LEAST_SIDE, since only 0 and NaN fall through to the usual side.
          const side = (id: string) => {
            const { value } = ov.querySelector<HTMLInputElement>(id)!;
            return clamp(Math.round(Number(value)) || USUAL_SIDE, LEAST_SIDE, MOST_SIDE);
          };
          const [w, h] = [side('#icW'), side('#icH')];
          const isClear = ov.querySelector<HTMLInputElement>('#icT')!.checked;
          close();
          // A background of null stands for a transparent page. Nothing waits for the start: the
          // dialog is closed already.
          void imStartDoc(w, h, `Design ${w}×${h}`, isClear ? null : '#ffffff');
        },
      },
    ],
  });
}

/**
 * The bodies are functions, so each drawing takes the rows of the tables and the recent designs as
 * they are at that moment.
 */
export const START_SECTIONS: readonly StartSection[] = [
  {
    id: 'begin',
    order: 100,
    body: () => html`<header class="imbegin"><h2>Design something</h2>
      <span class="btnrow"><button class="btn primary lg" id="imOpenB" @click=${pickPhotos}>${icon('image')}Edit a photo</button>
      <button class="btn lg" id="imCustom" @click=${askSize}>${icon('crop')}Custom size</button>
      ${startButtons.rows().map((button) => button.body())}${partsAt('image', 'start')}</span></header>`,
  },
  {
    id: 'recent',
    order: 200,
    body: () => html`<section id="imSecRecent">
      <header><h3>Your designs</h3>${savedDesignButtons.rows().map((button) => button.body())}</header>
      ${strip('imRecent', recent.length > 0 ? recent.map(card) : html`<p class="muted">Your designs appear here.</p>`)}
    </section>`,
  },
  {
    id: 'sizes',
    order: 300,
    body: () => html`<section id="imSecSizes"><header><h3>Start a design</h3><div class="chips" id="imSzCat"></div></header>
      ${strip('imSizes', DESIGN_SIZES.map(sizeButton))}</section>`,
  },
];
