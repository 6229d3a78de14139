/** The brand at the foot of the elements: colours, own fonts, logos. */
import { html, type TemplateResult } from 'lit-html';
import { icon, pickFiles } from '../../../shell';
import { imAddText } from '../commands/add';
import { setLayerProp } from '../commands/layers';
import { selectedLayers } from '../document';
import { editDesign } from '../history/undo';
import { IM } from '../state';
import type { LeftSection } from '../tables/panels';
import { plainFamily } from '../text/font-css';
import { waitForWords } from '../text/inline-edit';
import { brandColours } from './colours';
import { IM_MY_FONTS, imUploadFonts, removeOwnFont } from './fonts';
import { imAddLogo, imUploadLogos, knownLogos, removeLogo } from './logos';

/** Gives the family to the selected texts, or begins one with it. */
function useBrandFont(font: string): void {
  // Other kinds of layers in a mixed selection are left alone.
  const texts = selectedLayers().filter(({ type }) => type === 'text');
  if (texts.length > 0) {
    // One step around the whole loop: setLayerProp is told to open none of its own, so a single
    // undo takes the font back from all the texts.
    editDesign(() => {
      for (const layer of texts) setLayerProp(layer, 'font', font, true);
    });
    return;
  }
  if (!IM.doc) return;
  const { w, h } = IM.doc;
  // On a page of 1080 × 1920 the letters get the size 86 and the box a width of 756. That width
  // replaces the one imAddText would work out from the text.
  const size = Math.round(Math.min(w, h) * 0.08);
  const look = { font, size, weight: 400, lh: 1.15, w: Math.round(w * 0.7) };
  const added = imAddText({ text: 'Your text', name: 'Text', ...look });
  // With no position given, imAddText centres the text and doesn't start editing, so that is left
  // to this call.
  if (added) waitForWords(added);
}

async function pickFonts(): Promise<void> {
  // The accepted types only guide the file dialog; imUploadFonts checks the ending of each name
  // again.
  const files = await pickFiles({ accept: '.ttf,.otf,.woff,.woff2,font/ttf,font/otf,font/woff,font/woff2' });
  // Choosing nothing ends here, without redrawing the panels.
  if (files.length > 0) await imUploadFonts(files);
}

async function pickLogos(): Promise<void> {
  // Files that are no pictures can still come through here; imUploadLogos passes over them without
  // a message.
  const files = await pickFiles({ accept: 'image/*,.svg' });
  if (files.length > 0) await imUploadLogos(files);
}

const removeButton = (title: string, name: string, remove: () => unknown) =>
  html`<button class="btn ghost icon imrem" title=${title} aria-label="Remove ${name}" @click=${remove}>${icon('x')}</button>`;

function fonts(): TemplateResult {
  // Names come in the order of adding, except that whole numbers such as "1942" are put first by
  // the language. Uploading and removing change this record and then ask for a redraw, since
  // nothing here watches it.
  const names = Object.keys(IM_MY_FONTS);
  return html`${
    names.length > 0
      ? names.map(
          (name) =>
            html`<div class="imfont"><button data-bf=${name} style="font-family:'${plainFamily(name)}'"
              @click=${() => useBrandFont(name)}>${name}</button>${removeButton('Remove this font', name, () => removeOwnFont(name))}</div>`,
        )
      : html`<p class="note">Add your own fonts (TTF, OTF, WOFF). They stay in this browser.</p>`
  }<button class="btn imwide" id="imFontUp" @click=${pickFonts}>${icon('open')}Upload a font</button>`;
}

function logos(): TemplateResult {
  // Empty until showLogos has read the store for the first time, so the note is shown until then.
  const known = knownLogos();
  return html`${
    known.length > 0
      ? html`<div class="imlogos">${known.map(
          ({ id, name, thumb }) =>
            html`<div><button data-logo=${id} title="Add ${name}" @click=${() => imAddLogo(id)}><img src=${thumb} alt=${name} draggable="false"></button>${removeButton('Remove', name, () => removeLogo(id))}</div>`,
        )}</div>`
      : html`<p class="note">Your logos stay in this browser, ready for any design.</p>`
  }<button class="btn imwide" id="imLogoUp" @click=${pickLogos}>${icon('open')}Upload a logo</button>`;
}

/**
 * The bodies are the functions themselves, not their results, so each drawing can read the current
 * colours, fonts and logos.
 */
export const BRAND_SECTIONS: readonly LeftSection[] = [
  { id: 'brand colours', tab: 'design', order: 800, title: 'Brand colours', body: brandColours },
  { id: 'brand fonts', tab: 'design', order: 900, title: 'Brand fonts', body: fonts },
  { id: 'logos', tab: 'design', order: 1000, title: 'Logos', body: logos },
];
