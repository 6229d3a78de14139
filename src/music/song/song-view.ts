/** Song tools: the song with its beats, what is known of it, and how it is heard. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { button } from '../../audio/editor';
import {
  byId,
  enhanceSliders,
  failedNote,
  fieldRow,
  fmtPercent,
  formatTime,
  icon,
  keepFocus,
  openLinkDialog,
  optionsHtml,
  partsAt,
} from '../../shell';
import { musicBar } from '../bar';
import { tapTempo } from './beats';
import { chooseSong, closeSong } from './open';
import { drawSong } from './operations';
import { exportSong } from './outputs';
import { playAnew, seekSong, setClick, setSpeed, setVocals, sgTogglePlay, songPosition } from './player';
import { SG, songLength, type Vocals } from './state';
import { pressWave, pressWaveKey, sgDrawWave } from './wave';

/**
 * A button counts as pressed only when the speed equals its number exactly, also after the slider
 * was moved there.
 */
const SPEEDS = [0.5, 0.75, 0.9, 1, 1.1] as const;
const VOCALS = [
  ['normal', 'Keep vocals'],
  ['remove', 'Remove vocals (karaoke)'],
  ['only', 'Vocals only'],
] as const;

const numberIn = (event: Event) => Number((event.target as HTMLInputElement).value);

function chooseVocals(event: Event): void {
  void setVocals((event.target as HTMLSelectElement).value as Vocals);
}

/** Shown at once, also since the view is drawn anew all the time while the song plays; heard when the hand lets go. */
function chooseKey(event: Event): void {
  // Only the number changes while the slider moves. The sound is made again on the slider's change
  // event, since each new key has to be computed for the whole song.
  SG.semis = numberIn(event);
  drawSong();
}

function scaleTempo(factor: number): void {
  // Not rounded: the lines must still meet the last beats of a long song.
  if (SG.bpm) SG.bpm *= factor;
  // Running clicks read the tempo at each click, so they need no new start.
  drawSong();
}

function tap(): void {
  // While the song plays at half speed, taps at 60 BPM mean 120. When it rests, the taps count as
  // they are.
  const bpm = tapTempo(performance.now(), SG.playing ? SG.speed : 1);
  // The first two taps of a series give no tempo, and the one known so far stays.
  if (!bpm) return;
  SG.bpm = bpm;
  // Puts the first beat within one beat of the song's start, so that lines and clicks cover all of
  // it. A tap at 10.3 s with 120 BPM gives 10.3 % 0.5, about 0.3.
  SG.beat0 = songPosition() % (60 / bpm);
  drawSong();
}

function toggleLoop(): void {
  SG.loop = !SG.loop;
  // Goes on from the current place; when that lies outside the part now looped, the player jumps
  // to the part's start. While paused, this just redraws.
  playAnew();
}

function facts(): TemplateResult {
  // Anything empty, null or 0 shows as a dash, so facts not found need no case of their own.
  const fact = (name: string, value: unknown, more: unknown = nothing) =>
    html`<div class="sgfact"><span>${name}</span><b>${value || '–'}</b>${more}</div>`;
  return html`<div id="sgFacts">
    ${fact('Tempo', SG.bpm && Math.round(SG.bpm), html`<small>BPM</small>`)}
    ${fact('Key', SG.key?.name, SG.key ? html`<small title="Camelot code: neighbours mix well">${SG.key.camelot}</small>` : nothing)}
    ${fact('Length', formatTime(songLength(), 0))}
  </div>`;
}

function transport(): TemplateResult {
  // With the loop on, the start is that of the part, not of the song. Decided at the press, not
  // when the button was drawn.
  const toStart = () => seekSong(SG.loop && SG.A !== null ? SG.A : 0);
  // The time changes with every frame while the song plays. `aria-live` is off so that screen
  // readers don't announce each change.
  return html`<div class="transport">
    <output class="tc" id="sgTc" aria-live="off">${formatTime(songPosition(), 1)} / ${formatTime(songLength(), 1)}</output>
    <div class="keys3">
      ${button('sgStart', 'start', 'Back to the start', toStart)}
      ${button('sgPlay', SG.playing ? 'pause' : 'play', 'Play or pause (Space)', sgTogglePlay, { cls: 'play' })}
      ${button('sgLoop', 'loop', 'Loop the chosen part (L)', toggleLoop, { label: 'Loop', toggles: true, on: SG.loop, disabled: SG.A === null })}
    </div>
    <div class="keys3">
      ${button('sgClick', 'fx_tempo', 'A click on every beat', () => setClick(!SG.click), { label: 'Click', toggles: true, on: SG.click, disabled: !SG.bpm })}
    </div>
  </div>`;
}

/**
 * The inputs take their values through `live`, which compares with what the page really holds. The
 * user moves them between two drawings, and lit-html would otherwise skip a value equal to the one
 * it wrote last, leaving the slider or list at a choice that was given up. Speed may be set on
 * every move, because the player itself waits for the hand to rest.
 */
function settings(): TemplateResult {
  const slide = (id: string, label: string, shown: string, input: TemplateResult) =>
    html`<div class="field"><div class="frow"><label for=${id}>${label}</label><output id="${id}-o">${shown}</output></div>${input}</div>`;
  // After a failure `vocals` is back at "normal", so the note's button takes the wanted choice
  // from `vocalsFailed`. Trying again clears that field first.
  return html`<div class="pbody">
    <section class="rows" aria-label="Practise">
      <h3>Practise</h3>
      ${slide(
        'sgSpeed',
        'Speed',
        fmtPercent(SG.speed),
        html`<input type="range" id="sgSpeed" min="0.5" max="1.5" step="0.01" .value=${live(String(SG.speed))}
          @input=${(event: Event) => setSpeed(numberIn(event))}>`,
      )}
      <div class="seg" id="sgSpeeds" role="group" aria-label="Speeds">${SPEEDS.map(
        (speed) =>
          html`<button aria-pressed=${SG.speed === speed} data-sp=${speed}
            @click=${() => setSpeed(speed)}>${fmtPercent(speed)}</button>`,
      )}</div>
      ${slide(
        'sgSemis',
        'Key',
        SG.semis > 0 ? `+${SG.semis}` : String(SG.semis),
        html`<input type="range" id="sgSemis" min="-6" max="6" step="1" .value=${live(String(SG.semis))}
          @input=${chooseKey} @change=${playAnew}>`,
      )}
      ${fieldRow(
        'Vocals',
        html`<select id="sgVocals" .value=${live(SG.vocals)} @change=${chooseVocals}>${optionsHtml(VOCALS, SG.vocals)}</select>`,
        'sgVocals',
      )}
      ${SG.vocalsFailed ? failedNote("Couldn't separate the vocals. Check your connection.", () => setVocals(SG.vocalsFailed!)) : nothing}
    </section>
    <section class="rows" aria-label="Beat">
      <h3>Beat</h3>
      <div class="btnrow">
        <button class="btn" id="sgTap" title="Tap along with the music, at least three times" @click=${tap}>Tap</button>
        <button class="btn" id="sgX2" title="Twice the tempo" ?disabled=${!SG.bpm} @click=${() => scaleTempo(2)}>×2</button>
        <button class="btn" id="sgD2" title="Half the tempo" ?disabled=${!SG.bpm} @click=${() => scaleTempo(0.5)}>÷2</button>
      </div>
      <p class="hint">Tap along if the lines don't fall on the beat.</p>
    </section>
  </div>`;
}

/**
 * Other modules can put their own ways to start among these buttons through `partsAt`.
 */
function emptyScreen(): TemplateResult {
  return html`<div class="empty" id="sgEmpty">
    <h2>Open a song</h2>
    <div class="ways">
      <button class="btn lg primary" id="sgOpenB" @click=${() => void chooseSong()}>${icon('open')}Choose file</button>
      <button class="btn lg" id="sgLink" @click=${() => openLinkDialog('music')}>${icon('link')}Open a link</button>
      ${partsAt('music', 'start')}
    </div>
    <p>or drop it here</p>
  </div>`;
}

function fileActions(): TemplateResult {
  return html`${button('sgOpen2', 'open', 'Open another song', () => void chooseSong(), { cls: 'ghost', label: 'Open another', optional: true })}
    ${button('sgClose', 'x', 'Close song', closeSong, { cls: 'ghost', label: 'Close song', optional: true })}`;
}

const exportButton = () =>
  button('sgExport', 'export', 'Export (Ctrl+S)', () => void exportSong(), { cls: 'primary', label: 'Export' });

/** Both screens stay in the page, since others add to the empty one. */
export function songView(): TemplateResult {
  // Having channels is what counts as open. The name can't decide it, as it may be empty.
  const isOpen = SG.ch !== null;
  // Needs both ends, compared with null, because 0 is a valid start. Otherwise the hint about
  // dragging takes this place.
  const part = SG.A !== null && SG.B !== null ? `${formatTime(SG.A, 1)} – ${formatTime(SG.B, 1)}` : '';
  // The canvas is no real slider, so its range and value are written out for screen readers: whole
  // seconds as numbers and the formatted time as text.
  return html`
  ${musicBar('music', isOpen ? { title: SG.name, actions: fileActions(), primary: exportButton() } : {})}
  <div class="pane" id="sgNone" ?hidden=${isOpen}>${emptyScreen()}</div>
  <div class="mwork sged" ?hidden=${!isOpen}>
    <div class="pane" id="sgBox">
      ${facts()}
      <canvas id="sgWave" tabindex="0" role="slider" aria-label="Place in the song" aria-valuemin="0" aria-valuemax=${Math.round(songLength())}
        aria-valuenow=${Math.round(songPosition())} aria-valuetext=${formatTime(songPosition(), 0)}
        @pointerdown=${pressWave} @keydown=${pressWaveKey}></canvas>
      <p class="hint" id="sgPart">${part || 'Drag on the waveform to pick a part to loop'}</p>
      ${transport()}
    </div>
    <div class="pane" id="sgSet">${settings()}</div>
  </div>`;
}

/**
 * Runs on every frame while a song plays, so it has to keep the focus where it is. The order
 * matters: sliders can be enhanced and the wave drawn only once the elements are in the page. A
 * hidden view is still rendered, but its wave is left out.
 */
export function drawSongView(): void {
  const section = byId('view-music');
  keepFocus(section, () => render(songView(), section));
  enhanceSliders(section);
  if (!section.hidden) sgDrawWave();
}
