/** The spectrogram's box: what can be done with the sound in it, offered beside it. */
import { render as draw, html } from 'lit-html';
import { byId, clamp, showToast } from '../../../shell';
import { fselOn } from '../clip';
import { formatFrequency, fractionOfFreq } from '../draw/frequencies';
import { render } from '../operations';
import { A } from '../state';
import { sampleToX } from '../zoom';
import { pointing } from './pointing';
import { spectralEdit } from './spectral-edit';

/**
 * In pixels: how far the bar stands off the box, and how near it may come to the sides.
 */
const GAP = 8;
const MARGIN = 4;
/** Before the bar has been laid out. */
const SIZE = { width: 320, height: 36 };

/**
 * Made at the first placing and kept from then on, so that later calls draw into the same element.
 */
let bar: HTMLElement | null = null;

function newBar(): HTMLElement {
  const element = document.createElement('div');
  element.className = 'specbar';
  element.setAttribute('role', 'group');
  element.setAttribute('aria-label', 'The sound in the box');
  return byId('deck').appendChild(element);
}

/** Puts the bar of the spectrogram's box beside it, or takes it away; the last thing of a frame. */
export function placeSpectralBar(): void {
  // During a drag the box is still changing, so the bar waits until `pointing.drag` is null again.
  const band = fselOn() && !pointing.drag ? A.fsel : null;
  bar ??= newBar();
  bar.hidden = !band;
  if (!band || !A.sel || !A.ch) return;
  draw(
    html`<span>${formatFrequency(band.lo)} – ${formatFrequency(band.hi)}</span>
      <button class="btn" @click=${() => void spectralEdit('remove')}>Remove</button>
      <button class="btn" @click=${() => void spectralEdit('down')}>Turn down</button>
      <button class="btn" @click=${() => void spectralEdit('keep')}>Keep only this</button>`,
    bar,
  );
  const deck = byId('deck');
  const wave = byId('wave');
  // Measured only after the bar is shown and drawn, because a hidden element measures 0; a 0 falls
  // back to `SIZE`.
  const width = bar.offsetWidth || SIZE.width;
  const height = bar.offsetHeight || SIZE.height;
  const lane = wave.clientHeight / A.ch.length;
  const middle = (sampleToX(A.sel.a) + sampleToX(A.sel.b)) / 2;
  // Above the box in the topmost lane. With a lane of 200 pixels, `band.hi` at fraction 0.5 and a
  // bar 36 high, that is 100 - 8 - 36 = 56.
  let top = fractionOfFreq(band.hi, A.sr) * lane - GAP - height;
  // Too little room above, so the bar goes below the box in the lowest lane, but no further than
  // the waveform's foot. Two lanes of 200 pixels with `band.lo` at 0.9 give 200 + 180 + 8 = 388,
  // which is held at 400 - 36 - 4 = 360.
  if (top < MARGIN) {
    const bottom = wave.clientHeight - lane + fractionOfFreq(band.lo, A.sr) * lane;
    top = Math.min(bottom + GAP, wave.clientHeight - height - MARGIN);
  }
  // Centred on the selection. The inner maximum keeps the upper bound from falling under the lower
  // one when the deck is narrower than the bar.
  bar.style.left = `${clamp(middle - width / 2, MARGIN, Math.max(MARGIN, deck.clientWidth - width - MARGIN))}px`;
  bar.style.top = `${wave.offsetTop + top}px`;
}

/**
 * The hint comes only with the first switch to the spectrogram since the page was loaded.
 */
let told = false;

/** Switches between waveform and spectrogram. */
export function toggleSpec(): void {
  if (!A.ch) return;
  A.view = A.view === 'wave' ? 'spec' : 'wave';
  // The frequency band goes with either switch, while the selection in time stays.
  A.fsel = null;
  const on = A.view === 'spec';
  const button = byId('bSpec');
  button.classList.toggle('on', on);
  button.setAttribute('aria-pressed', String(on));
  if (on && !told) {
    told = true;
    showToast('Drag a box around a sound to remove it, turn it down or keep only that.');
  }
  render();
}
