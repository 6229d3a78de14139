/** A strip for each part: how loud it is, where it stands, and how much of it echoes. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { byId, fmtPercent } from '../../../shell';
import { INSTR } from '../instruments/bank';
import { ksRenderPartsBar, ksSyncUi } from '../operations';
import { ksPushUndo, ksSave } from '../song';
import { isPartAudible, KS, type PianoRollPart, partColour } from '../state';

/**
 * The key is the field of the part that the slider changes. The part holds a fraction, such as
 * 0.8, and the slider its percentage, 80.
 */
interface PartSlider {
  key: 'vol' | 'pan' | 'rev' | 'dly';
  name: string;
  /** All in percent, so that what is typed is what is read. */
  min: number;
  max: number;
  step: number;
  show(value: number): string;
}

const percent = (value: number) => fmtPercent(value / 100);

/**
 * The sign only chooses the side: -35 reads as "35 left".
 */
function formatPlace(pan: number): string {
  if (pan === 0) return 'Centre';
  return `${Math.abs(pan)} ${pan < 0 ? 'left' : 'right'}`;
}

const SLIDERS: readonly PartSlider[] = [
  { key: 'vol', name: 'Volume', min: 0, max: 120, step: 2, show: percent },
  { key: 'pan', name: 'Pan', min: -100, max: 100, step: 5, show: formatPlace },
  { key: 'rev', name: 'Reverb', min: 0, max: 100, step: 2, show: percent },
  { key: 'dly', name: 'Echo', min: 0, max: 100, step: 2, show: percent },
];

function slider(part: PianoRollPart, { key, name, min, max, step, show }: PartSlider): TemplateResult {
  const id = `ksx-${key}-${part.id}`;
  // A field that isn't set counts as 0. Rounding removes what the fraction leaves behind, as 100 *
  // 0.58 is slightly less than 58.
  const value = Math.round(100 * (part[key] ?? 0));
  const move = (event: Event) => {
    // This comes before the change, so that the undo step holds the old value. The key tells this
    // slider of this part from the others.
    ksPushUndo(`${key} ${part.id}`);
    part[key] = (event.target as HTMLInputElement).valueAsNumber / 100;
    // With the mixer installed and open, this also draws the strips again, which brings the number
    // beside the slider up to date.
    ksRenderPartsBar();
    ksSave();
  };
  // The limits have to stand before the value, since lit-html sets them in this order: with the
  // browser's own range of 0 to 100, a volume of 110 would be cut to 100 and a pan of -50 to 0.
  return html`<div class="field">
    <div class="frow"><label for=${id}>${name}</label><output id="${id}-o">${show(value)}</output></div>
    <input type="range" id=${id} min=${min} max=${max} step=${step} .value=${String(value)} @input=${move}>
  </div>`;
}

function switchButton(part: PianoRollPart, key: 'mute' | 'solo', name: string): TemplateResult {
  const press = () => {
    ksPushUndo();
    // An unset field turns to true at the first press.
    part[key] = !part[key];
    ksRenderPartsBar();
    ksSave();
  };
  const letter = name.charAt(0);
  return html`<button class="ms ${part[key] ? `on-${letter.toLowerCase()}` : ''}" title=${name}
    aria-label="${name} ${part.name}" aria-pressed=${String(part[key] === true)} @click=${press}>${letter}</button>`;
}

function strip(part: PianoRollPart, index: number): TemplateResult {
  const choose = () => {
    // The current part is kept by its place in the list, not by its id. The selection is emptied,
    // so it doesn't carry over to another part.
    KS.cur = index;
    KS.sel.clear();
    ksSyncUi();
    ksSave();
  };
  const isCurrent = index === KS.cur;
  return html`<section class="ksstrip rows ${isCurrent ? 'cur' : ''} ${isPartAudible(part) ? '' : 'muted'}"
    style="--part:${partColour(index)}" aria-label=${part.name}>
    <div class="kshead">
      <button title=${part.name} aria-current=${isCurrent ? 'true' : nothing} @click=${choose}>
        <b>${part.name}</b><small>${INSTR[part.inst]?.name ?? ''}</small>
      </button>
      ${switchButton(part, 'mute', 'Mute')}${switchButton(part, 'solo', 'Solo')}
    </div>
    ${SLIDERS.map((about) => slider(part, about))}
  </section>`;
}

let isOpen = false;

/** Draws the strips into `#ksMixer`, which stands right under the parts. */
export function renderMixer(): void {
  const panel = byId('ksMixer');
  panel.hidden = !isOpen;
  // Keyed by id, a strip keeps its elements when parts before it come or go, and so does a slider
  // that is being dragged. Closing empties the panel.
  render(isOpen ? repeat(KS.parts, ({ id }) => id, strip) : nothing, panel);
  const button = document.getElementById('ksMixB');
  button?.classList.toggle('on', isOpen);
  button?.setAttribute('aria-pressed', String(isOpen));
}

/**
 * Without an argument it switches over; true or false sets the state. As a click listener it needs
 * a wrapper, or the event would count as open.
 */
export function ksToggleMixer(open = !isOpen): void {
  isOpen = open;
  renderMixer();
}

/** The strips follow whatever changes the parts. */
export function installMixer(): void {
  // The operation itself runs first, and the strips are drawn from its result. Drawing them calls
  // neither operation, so this can't go round in circles.
  const follow = (next: () => void) => () => {
    next();
    if (isOpen) renderMixer();
  };
  ksSyncUi.extend('mixer', follow);
  ksRenderPartsBar.extend('mixer', follow);
}
