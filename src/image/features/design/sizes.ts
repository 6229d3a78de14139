/** The open design in other page sizes, each as a design of its own. */
import { html } from 'lit-html';
import { hintText, openDialog, showToast, withBusy, yieldToEventLoop } from '../../../shell';
import {
  allLayers,
  bitmapsNamedIn,
  DESIGN_SIZES,
  type DesignDocument,
  designText,
  designThumb,
  endOpenDesignGestures,
  IM,
  imOpenProject,
  imSaveNow,
  pageReady,
  type StoredDesign,
  savedDesigns,
  storedDesign,
} from '../../core';
import { imRelayout } from './relayout/relayout';

/**
 * A name, a width and a height, in the order in which inSize and isTicked take them apart.
 */
type DesignSize = (typeof DESIGN_SIZES)[number];

/** Of the pictures to choose from. */
const THUMB = { side: 360, quality: 0.8 };

/**
 * What the closing dialog needs of a design already stored: the id to open it by, and a picture
 * made for the dialog, apart from the one that store saves.
 */
interface Made {
  readonly id: string;
  readonly sizeName: string;
  readonly thumb: string;
}

/** A copy that nobody else edits, with its first page open. */
function inSize(doc: DesignDocument, [name, w, h]: DesignSize): DesignDocument {
  // Needs at least one page, or taking the first one below throws. The copy's own layers and bg
  // are then the same objects as those of that page, in keeping with cur at 0.
  const copy = imRelayout(doc, w, h);
  delete copy.room;
  copy.name = `${doc.name} (${name})`;
  const { layers, bg } = copy.pages![0]!;
  return Object.assign(copy, { cur: 0, layers, bg });
}

/** Stored and listed one by one, so that a failure half-way loses none of those before it. */
async function store(copy: DesignDocument, files: StoredDesign['files']): Promise<string> {
  // Each copy takes along only the bitmaps that its own text names; the others of the source
  // design stay out of its entry.
  const named = new Set(bitmapsNamedIn(designText(copy)));
  const bm = Object.fromEntries(Object.entries(files).filter(([id]) => named.has(id)));
  const { name, w, h } = copy;
  return savedDesigns.add({ doc: copy, bm }, { name, w, h, thumb: designThumb(copy) });
}

/**
 * Works from the design as stored, not from the open one, so saving comes first. If that fails or
 * nothing is stored, made stays empty and only the warning appears.
 */
export async function imMakeSizes(sizes: readonly DesignSize[]): Promise<void> {
  endOpenDesignGestures();
  const made: Made[] = [];
  await withBusy('Making the other sizes', async ({ progress }) => {
    const isSaved = await imSaveNow();
    const stored = isSaved && IM.pid ? await storedDesign(IM.pid) : null;
    if (!stored) return;
    const { doc, files } = stored;
    // Lines break where they should only once the fonts are there.
    await pageReady({ layers: allLayers(doc) });
    // One size is finished and stored before the next begins. If the fourth of five throws, made
    // holds three: the dialog shows those, and the message says that 2 of the 5 are missing.
    for (const [i, size] of sizes.entries()) {
      const copy = inSize(doc, size);
      const thumb = designThumb(copy, THUMB.side, THUMB.quality);
      made.push({ id: await store(copy, files), sizeName: size[0], thumb });
      progress((i + 1) / sizes.length);
      // Lets the browser draw the progress before the next size keeps it busy.
      await yieldToEventLoop();
    }
  }).catch(() => {});
  const missing = sizes.length - made.length;
  if (made.length > 0) showMade(made);
  if (made.length === 0) showToast("Couldn't make the other sizes.", 'warn');
  else if (missing > 0) showToast(`Couldn't make ${missing} of the ${sizes.length} sizes.`, 'warn');
}

function showMade(made: readonly Made[]): void {
  const card = ({ id, sizeName, thumb }: Made) => {
    // Reads close only on a click. The cards are built while openDialog's arguments are, when
    // close has no value yet.
    const open = () => {
      close();
      void imOpenProject(id);
    };
    return html`<button class="imopen" data-id=${id} @click=${open}>
      <span class="impic"><img src=${thumb} alt="" draggable="false"></span><b>${sizeName}</b></button>`;
  };
  const { close } = openDialog({
    title: `Made ${made.length} size${made.length === 1 ? '' : 's'}`,
    width: 640,
    sub: hintText(
      'Each one is its own design, with everything laid out again for its shape. Click one to open it.',
    ),
    body: html`<div class="iddgrid">${made.map(card)}</div>`,
    buttons: [{ label: 'Stay here', onClick: (end) => end() }],
  });
}

const USUAL_SIZES = [
  'Instagram post',
  'Instagram story / Reel cover',
  'YouTube thumbnail',
  'Facebook post',
  'Pinterest pin',
];

export function makeSizesDialog(): void {
  const { doc } = IM;
  if (!doc) return;
  // The size that the design already has starts unticked, but only if both sides agree: 1080 ×
  // 1920 stays ticked for a design of 1080 × 1080.
  const isTicked = ([name, w, h]: DesignSize) => USUAL_SIZES.includes(name) && (w !== doc.w || h !== doc.h);
  const { ov } = openDialog({
    title: 'Make it in other sizes',
    width: 520,
    sub: 'Pick the sizes you need. Each becomes its own design, laid out again for its shape, not just stretched.',
    body: html`<div class="idsizes">${DESIGN_SIZES.map(
      (size, i) =>
        html`<label class="check"><input type="checkbox" value=${i} .checked=${isTicked(size)}><span>${size[0]}
          <small>${size[1]} × ${size[2]}</small></span></label>`,
    )}</div>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Make them',
        cls: 'primary',
        onClick(close) {
          // Each value is a place in DESIGN_SIZES, which leads back to the whole entry. With
          // nothing ticked the dialog just closes.
          const ticked = [...ov.querySelectorAll<HTMLInputElement>('.idsizes input:checked')];
          close();
          if (ticked.length > 0) void imMakeSizes(ticked.map(({ value }) => DESIGN_SIZES[Number(value)]!));
        },
      },
    ],
  });
}
