/** The gallery: frames that are kept with their grade, to compare other shots with or to use it there. */
import { html, type TemplateResult } from 'lit-html';
import { byId, showToast, smallPicture } from '../../../shell';
import {
  cleanScratch,
  compose,
  formatTimecode,
  type PreviewFrames,
  renderInspector,
  UNDO_ACTION,
  VX,
  withShownFrames,
} from '../../core';
import { toggleCompare } from './compare';
import { COLOUR_PAGE, type Still } from './state';
import { FIRST_HOUR } from './strip';
import { colourClip, heldGrade, useGrade } from './target';

const SLOT = 7;
/**
 * The height follows the preview's shape: 1920 by 1080 gives a still of 480 by 270.
 */
const WIDTH = 480;
const QUALITY = 0.85;

export const grabStill = (): void => withShownFrames(keepStill);

/**
 * Looks for the clip when the frames are handed over, and keeps nothing if there is none to grade.
 */
function keepStill(frames: PreviewFrames): void {
  const clip = colourClip();
  if (!clip) return;
  const { width, height } = byId<HTMLCanvasElement>('vPrev');
  // Drawn anew: the preview may show a comparison or what a node selects.
  const { canvas, pen } = cleanScratch(SLOT, width, height);
  compose(pen, width, height, VX.time, frames, VX);
  const number = String(COLOUR_PAGE.stills.length + 1).padStart(2, '0');
  // heldGrade copies the grade, so later changes to the clip leave the still as it was.
  COLOUR_PAGE.stills.unshift({
    img: smallPicture(canvas, width, height, Math.round((WIDTH * height) / width), { quality: QUALITY }),
    label: `${number} · ${formatTimecode(VX.time, undefined, FIRST_HOUR)}`,
    ...heldGrade(clip),
  });
  COLOUR_PAGE.tab = 'stills';
  renderInspector();
  showToast('Still grabbed. It stays until the page is closed or reloaded.');
}

/**
 * Asks for comparing to be on instead of switching it over, so that choosing a second still
 * replaces the picture.
 */
function compareWith({ img }: Still): void {
  VX.wipeImg = new Image();
  VX.wipeImg.src = img;
  toggleCompare(true);
}

/**
 * Goes by identity and not by content, so another still with the same label stays.
 */
function remove(still: Still): void {
  COLOUR_PAGE.stills = COLOUR_PAGE.stills.filter((other) => other !== still);
  renderInspector();
}

export function stillsTab(): TemplateResult {
  const { stills } = COLOUR_PAGE;
  if (stills.length === 0) {
    return html`<div class="cpnone"><p>Grab a still to keep a frame and its grade. Compare against it while you match other shots, or apply its grade with one click. Stills stay until the page is closed or reloaded.</p></div>`;
  }
  // The newest comes first, so the numbers in the alt texts count down: three stills give 3, 2, 1.
  // The toast depends on what useGrade returns, as there may be no clip to change.
  return html`<div class="cpstills">${stills.map(
    (still, i) => html`<figure>
      <img src=${still.img} alt="Still ${stills.length - i}">
      <figcaption>${still.label}</figcaption>
      <div class="btnrow">
        <button class="btn" @click=${() => {
          if (useGrade(still)) showToast('Grade applied from the still.', '', UNDO_ACTION);
        }}>Apply grade</button>
        <button class="btn" @click=${() => compareWith(still)}>Compare</button>
        <button class="btn icon" title="Delete still" aria-label="Delete still" @click=${() => remove(still)}>✕</button>
      </div>
    </figure>`,
  )}</div>`;
}
