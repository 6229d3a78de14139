/*
 * Shows the tuner and handles its buttons and choices. What is heard comes in through hear, which
 * keeps the latest reading and draws the whole view again. The markup is made from that reading,
 * from TN and from whether the tone is on, so a change to any of them shows only at the next
 * drawing. Starting and stopping are left to the listening module, which reports back through the
 * same hear.
 */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { byId, clamp, fieldRow, icon, optionsHtml } from '../../shell';
import { musicBar } from '../bar';
import { isToneOn, playReference, startTuner, stopTuner, TN } from './listen';
import type { Reading, TunedInstrument } from './tuner';

const REFERENCES = [440, 432, 441, 442, 443].map((hertz) => [hertz, `${hertz} Hz`] as const);
/**
 * The first of each pair must be a key of TUNER_STRINGS, since the chosen value is cast to
 * TunedInstrument unchecked.
 */
const INSTRUMENTS = [
  ['chromatic', 'Any note'],
  ['guitar', 'Guitar (E A D G B E)'],
  ['bass', 'Bass (E A D G)'],
  ['ukulele', 'Ukulele (G C E A)'],
  ['violin', 'Violin (G D A E)'],
] as const;

/**
 * Null both while the tuner is off and while nothing is heard; advice tells the two apart by
 * TN.on.
 */
let reading: Reading | null = null;

function hear(heard: Reading | null): void {
  reading = heard;
  drawTuner();
}

export function tnStop(): void {
  // The tone ends first, so that the drawing after it already shows its button as off. stopTuner
  // draws through hear, so only the other case has to draw here.
  if (isToneOn()) playReference(false);
  if (TN.on) stopTuner(hear);
  else drawTuner();
}

async function toggle(): Promise<void> {
  if (TN.on) stopTuner(hear);
  else {
    // While the browser asks, TN.on is still false, so a tnStop in that time has no microphone to
    // stop. That is why the view is looked at again afterwards.
    await startTuner(hear);
    // The view may have been left while the browser asked.
    if (byId('view-tuner').hidden) tnStop();
  }
}

function toggleTone(): void {
  playReference(!isToneOn());
  drawTuner();
}

function advice(): string {
  if (!reading) return TN.on ? 'Play a note' : '';
  if (reading.inTune) return 'In tune';
  const { cents } = reading;
  // A reading that isn't in tune is more than 5 cents off, so zero never gets here and the sign is
  // clear. With -12 it says "−12 cents · too low".
  return `${cents > 0 ? '+' : '−'}${Math.abs(cents)} cents · too ${cents > 0 ? 'high' : 'low'}`;
}

export function tunerView(): TemplateResult {
  // 50 cents turn the needle by 45 degrees, 20 cents by 18. Beside a string the pitch can be much
  // further off, so the needle stops at the end of the dial while the text gives the full number.
  const angle = clamp(reading?.cents ?? 0, -50, 50) * 0.9;
  const chosen = (event: Event) => (event.target as HTMLSelectElement).value;
  return html`
  ${musicBar('tuner')}
  <div class="pane" id="tnView">
    <div id="tnBox" class="${TN.on ? 'live' : ''} ${reading?.inTune ? 'ok' : ''}">
      <div class="tndial" aria-hidden="true"><i style="transform:rotate(${angle}deg)"></i><span>−50</span><span>0</span><span>+50</span></div>
      <b id="tnNote" aria-live="off">${reading ? (reading.isString ? `String ${reading.note}` : reading.note) : '–'}</b>
      <p id="tnCents" role="status">${advice()}</p>
      <small id="tnFreq">${reading ? `${reading.freq.toFixed(1)} Hz` : nothing}</small>
    </div>
    <div class="btnrow">
      <button class="btn xl primary" id="tnStart" @click=${() => void toggle()}>${icon(TN.on ? 'stop' : 'mic')}${TN.on ? 'Stop' : 'Start tuner'}</button>
      <button class="btn xl ${isToneOn() ? 'on' : ''}" id="tnTone" aria-pressed=${isToneOn()} @click=${toggleTone}>Play A</button>
    </div>
    <div class="tnset rows">
      ${fieldRow(
        'Instrument',
        html`<select id="tnInst" @change=${(event: Event) => {
          TN.inst = chosen(event) as TunedInstrument;
        }}>${optionsHtml(INSTRUMENTS, TN.inst)}</select>`,
        'tnInst',
      )}
      ${fieldRow(
        'Reference A',
        html`<select id="tnRef" @change=${(event: Event) => {
          TN.ref = Number(chosen(event));
          if (isToneOn()) playReference(true);
        }}>${optionsHtml(REFERENCES, TN.ref)}</select>`,
        'tnRef',
      )}
    </div>
  </div>`;
}

export function drawTuner(): void {
  render(tunerView(), byId('view-tuner'));
}
