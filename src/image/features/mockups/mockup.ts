/** Puts the open design on a product, as a design of its own. */
import { html } from 'lit-html';
import { openDialog, showToast, withBusy } from '../../../shell';
import {
  addBitmap,
  type DesignDocument,
  type Drawable,
  endOpenDesignGestures,
  IM,
  imAll,
  imExportCanvas,
  imStartDoc,
  imSyncPage,
  newId,
  pageReady,
  scheduleDesignSave,
} from '../../core';
import { imRelayout } from '../design/relayout/relayout';
import { MOCKUP_SIZE, mockupPage, SCREENS } from './build';
import { MOCKUP_KINDS, type MockupKind } from './kinds';

/** Of the design as the mockup shows it, in pixels. */
const MOST_SIDE = 1600;

/** So much may be cut off without anybody missing it. */
const LITTLE = 1.04;

/** The page as it goes onto the product. Words that a screen of another shape would cut off are laid out again for it. */
async function pageFor(kind: MockupKind, doc: DesignDocument): Promise<Drawable> {
  const screen = SCREENS[kind];
  const aspect = doc.w / doc.h;
  // A book may also be narrow.
  if (!screen || (kind === 'book' && aspect < screen)) return doc;
  const change = Math.max(screen / aspect, aspect / screen);
  if (change < LITTLE || !doc.layers.some(({ type, hidden }) => type === 'text' && !hidden)) return doc;
  await pageReady(doc);
  const side = Math.max(doc.w, doc.h);
  const [w, h] = screen > 1 ? [side, side / screen] : [side * screen, side];
  const { pages, cur = 0 } = imRelayout(doc, Math.round(w), Math.round(h));
  return { ...pages![cur]!, w: Math.round(w), h: Math.round(h) };
}

export async function imMockup(kind: MockupKind): Promise<void> {
  endOpenDesignGestures();
  const { doc } = IM;
  const found = MOCKUP_KINDS.find(([id]) => id === kind);
  if (!doc || !found) return;
  imSyncPage(doc);
  const title = `${doc.name} · ${found[1]} mockup`;
  try {
    const scale = Math.min(1, MOST_SIDE / Math.max(doc.w, doc.h));
    const draw = async () => imExportCanvas(await pageFor(kind, doc), scale);
    const art = await withBusy('Preparing the mockup', draw, { after: 300 });
    const src = newId('b');
    const page = mockupPage(kind, { src, width: art.width, height: art.height });
    if (!(await imStartDoc(MOCKUP_SIZE.w, MOCKUP_SIZE.h, title)) || !IM.doc) return;
    addBitmap(art, src);
    Object.assign(IM.doc, page);
    imAll();
    scheduleDesignSave();
    showToast('Mockup ready. Everything in it can be changed.');
  } catch {
    showToast("Couldn't make the mockup.", 'warn');
  }
}

export function mockupDialog(): void {
  const { close } = openDialog({
    title: 'Put it on a mockup',
    width: 560,
    sub: 'Your design goes onto the product as a new design you can edit. The original stays as it is.',
    body: html`<div class="immocks">${MOCKUP_KINDS.map(([kind, label, lines]) => {
      const choose = () => {
        close();
        void imMockup(kind);
      };
      return html`<button class="btn" data-mock=${kind} @click=${choose}><svg viewBox="0 0 24 24" fill="none"
        stroke="currentColor" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path
        d=${lines}></path></svg>${label}</button>`;
    })}</div>`,
    buttons: [{ label: 'Close', onClick: (end) => end() }],
  });
}
