/*
 * Draws the metronome's page from the shared state MT and turns what is done on it into changes of
 * that state. A setting is written to MT first, then saved, then the whole view is rendered again,
 * so the controls hold no state of their own that counts. While it runs, the metronome reports
 * beats through a callback, which notes the lit dot and redraws without saving.
 */
import { html, render, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { byId, clamp, enhanceSliders, fieldRow, icon, optionsHtml } from '../../shell';
import { musicBar } from '../bar';
import {
  BEATS,
  type ClickName,
  MAX_TEMPO,
  MIN_TEMPO,
  MT,
  SUBDIVISIONS,
  saveMetronome,
  startMetronome,
  stopMetronome,
  tapMetronome,
  tempoName,
} from './metronome';

/**
 * The first of each pair is what MT.sound holds, and is also a key of CLICK_SOUNDS.
 */
const SOUNDS = [
  ['wood', 'Woodblock'],
  ['click', 'Click'],
  ['beep', 'Beep'],
] as const;

/**
 * Index of the dot that is lit, counted from 0; -1 matches no dot.
 */
let lit = -1;

function showBeat(beat: number): void {
  lit = beat;
  drawMetronome();
}

/**
 * Stopping comes before the redraw, because the button's icon and label are read from MT.playing.
 * The -1 puts out the last lit dot.
 */
export function mtStop(): void {
  if (!MT.playing) return;
  stopMetronome();
  showBeat(-1);
}

export function mtToggle(): void {
  if (MT.playing) mtStop();
  else {
    startMetronome(showBeat);
    // Shows the Stop button without waiting for a beat to be reported.
    drawMetronome();
  }
}

export function mtSetTempo(bpm: number): void {
  // Rounded and clamped here for buttons, slider and taps alike, so one step past either end
  // changes nothing.
  MT.bpm = clamp(Math.round(bpm), MIN_TEMPO, MAX_TEMPO);
  changed();
}

export function mtTap(): void {
  const bpm = tapMetronome(performance.now());
  // Without a tempo from the taps, the present one stays.
  if (bpm) mtSetTempo(bpm);
}

function changed(): void {
  saveMetronome();
  drawMetronome();
}

const chosen = (event: Event) => (event.target as HTMLSelectElement).value;

function settings(): TemplateResult {
  // The setter runs before changed(), so that the new value is what gets saved and drawn. A select
  // gives text, hence the Number() for beats and clicks.
  const choose = (set: (value: string) => void) => (event: Event) => {
    set(chosen(event));
    changed();
  };
  return html`<div class="pbody"><section class="rows" aria-label="Bar and sound">
    <h3>Bar and sound</h3>
    ${fieldRow(
      'Beats in a bar',
      html`<select id="mtBeats" @change=${choose((value) => {
        MT.beats = Number(value);
      })}>${optionsHtml(
        BEATS.map((count) => [count, String(count)] as const),
        MT.beats,
      )}</select>`,
      'mtBeats',
    )}
    ${fieldRow(
      'Clicks',
      html`<select id="mtSub" @change=${choose((value) => {
        MT.sub = Number(value);
      })}>${optionsHtml(SUBDIVISIONS, MT.sub)}</select>`,
      'mtSub',
    )}
    ${fieldRow(
      'Sound',
      html`<select id="mtSound" @change=${choose((value) => {
        MT.sound = value as ClickName;
      })}>${optionsHtml(SOUNDS, MT.sound)}</select>`,
      'mtSound',
    )}
    <label class="check"><input type="checkbox" id="mtAccent" .checked=${live(MT.accent)} @change=${(
      event: Event,
    ) => {
      MT.accent = (event.target as HTMLInputElement).checked;
      changed();
    }}>Accent the first beat</label>
  </section></div>`;
}

export function metronomeView(): TemplateResult {
  const dots = Array.from(
    { length: MT.beats },
    (_, beat) => html`<i class="${beat === 0 && MT.accent ? 'acc' : ''} ${beat === lit ? 'on' : ''}"></i>`,
  );
  // The slider's live() compares with what the input holds now, not with what was last rendered,
  // since dragging changes it in between.
  return html`
  ${musicBar('metro')}
  <div class="mwork mted">
    <div class="pane" id="mtBox">
      <div id="mtDots" aria-hidden="true">${dots}</div>
      <div class="mttempo">
        <button class="btn" id="mtMinus" title="Slower (Down)" aria-label="One slower" @click=${() => mtSetTempo(MT.bpm - 1)}>−1</button>
        <div><output id="mtBpm" aria-live="off">${MT.bpm}</output><span id="mtName">${tempoName(MT.bpm)}</span></div>
        <button class="btn" id="mtPlus" title="Faster (Up)" aria-label="One faster" @click=${() => mtSetTempo(MT.bpm + 1)}>+1</button>
      </div>
      <input type="range" id="mtSlider" aria-label="Tempo" min=${MIN_TEMPO} max=${MAX_TEMPO} .value=${live(String(MT.bpm))}
        @input=${(event: Event) => mtSetTempo(Number(chosen(event)))}>
      <div class="btnrow">
        <button class="btn xl primary" id="mtPlay" title="Space" @click=${mtToggle}>${icon(MT.playing ? 'stop' : 'play')}${MT.playing ? 'Stop' : 'Start'}</button>
        <button class="btn xl" id="mtTap" title="T" @click=${mtTap}>Tap tempo</button>
      </div>
    </div>
    <div class="pane" id="mtSet">${settings()}</div>
  </div>`;
}

export function drawMetronome(): void {
  const section = byId('view-metro');
  render(metronomeView(), section);
  // Comes after render, when the slider exists. It runs again on the same section with every
  // redraw, even on each reported beat.
  enhanceSliders(section);
}
