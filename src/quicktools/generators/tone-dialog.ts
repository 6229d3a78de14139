/** The tone generator. */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { getAudioContext, masterOutput } from '../../audio/dsp';
import { clamp, stopOtherPlayers } from '../../shell';
import { qtChips, qtRow } from '../frame';
import { generatorDialog, numberOf, volumeRow } from './generator-dialog';
import {
  gainOf,
  HIGHEST_HZ,
  hzAtSlider,
  hzText,
  keptHz,
  noteOfHz,
  plainHz,
  renderTone,
  SLIDER_STEPS,
  sliderAtHz,
  type Tone,
} from './tone';

const COMMON = [
  [50, '50 Hz'],
  [60, '60 Hz'],
  [100, '100 Hz'],
  [432, '432 Hz'],
  [440, '440 Hz (A)'],
  [528, '528 Hz'],
  [1000, '1 kHz'],
  [10_000, '10 kHz'],
  [15_000, '15 kHz'],
] as const;
const WAVES = [
  ['sine', 'Sine'],
  ['square', 'Square'],
  ['triangle', 'Triangle'],
  ['sawtooth', 'Sawtooth'],
] as const satisfies [OscillatorType, string][];
/**
 * In seconds, for saved tones only; a live tone plays until it is stopped.
 */
const LONGEST = 3600;
/** Changes glide this fast, so that they don't click. */
const GLIDE = 0.02;
/**
 * Six times GLIDE: by then the gain has fallen to about e^-6, a quarter of a percent, and the
 * oscillator can end without a click.
 */
const AFTER_FADE = 0.12;

interface LiveTone {
  oscillator: OscillatorNode;
  gain: GainNode;
  panner: StereoPannerNode;
}

function startTone({ hz, wave, volume, pan }: Tone): LiveTone {
  const context = getAudioContext();
  const oscillator = new OscillatorNode(context, { type: wave, frequency: hz });
  // Silent at first; the glide below raises the gain, since a jump to full volume would be heard
  // as a click.
  const gain = new GainNode(context, { gain: 0 });
  const panner = new StereoPannerNode(context, { pan });
  oscillator.connect(gain).connect(panner).connect(masterOutput());
  gain.gain.setTargetAtTime(gainOf(volume), context.currentTime, GLIDE);
  oscillator.start();
  return { oscillator, gain, panner };
}

/**
 * The fade is scheduled before the end of the oscillator, both on the audio clock. The nodes play
 * on for AFTER_FADE after this returns, so a new tone may overlap the old one for a moment.
 */
function stopTone({ oscillator, gain }: LiveTone): void {
  const now = oscillator.context.currentTime;
  gain.gain.setTargetAtTime(0, now, GLIDE);
  oscillator.stop(now + AFTER_FADE);
}

function sideText(pan: number): string {
  // Near the middle counts as the middle: 0.04 reads "Both", while -0.3 reads "Left 30%".
  if (Math.abs(pan) < 0.05) return 'Both';
  return `${pan < 0 ? 'Left' : 'Right'} ${Math.round(Math.abs(pan) * 100)}%`;
}

/**
 * `tone` holds the settings and `playing` the nodes that sound now, or null. Each change goes into
 * `tone` first, then to the nodes if there are any, and then the dialog is redrawn from `tone`.
 * Saving renders from the same object, so a saved tone matches what was last set.
 */
export function qtTone(): void {
  const tone: Tone = { hz: 440, wave: 'sine', volume: 0.25, pan: 0 };
  let playing: LiveTone | null = null;

  // Without a playing tone the parameter is undefined, and the optional call then skips its
  // arguments too, so no audio context is asked for.
  const glide = (parameter: AudioParam | undefined, value: number, seconds = GLIDE) =>
    parameter?.setTargetAtTime(value, getAudioContext().currentTime, seconds);
  const stop = () => {
    if (playing) stopTone(playing);
    // Cleared before the redraw, because `isPlaying` reads it.
    playing = null;
    dialog.update();
  };
  const play = () => {
    stopOtherPlayers('tone');
    playing = startTone(tone);
    dialog.update();
  };
  /** `typed`: the field keeps what stands in it. */
  const setHz = (hz: number, typed = false) => {
    // Out of range values are pulled in and NaN becomes 440, so typing 30000 plays 22,000 Hz. When
    // the field is left, its change event calls this again without `typed`, and the field then
    // shows 22000.
    tone.hz = keptHz(hz);
    glide(playing?.oscillator.frequency, tone.hz, 0.015);
    dialog.update();
    // Set by hand, because the template only writes the `value` attribute, which browsers ignore
    // once a field has been edited.
    if (!typed) dialog.field('qtHz').value = plainHz(tone.hz);
  };
  const set = (change: Partial<Tone>) => {
    Object.assign(tone, change);
    if (playing && change.wave) playing.oscillator.type = change.wave;
    // Compared with undefined, since 0 is a real volume, and likewise a real balance below.
    if (change.volume !== undefined) glide(playing?.gain.gain, gainOf(change.volume));
    if (playing && change.pan !== undefined) playing.panner.pan.value = change.pan;
    dialog.update();
  };

  const step = (label: string, hz: () => number) =>
    html`<button class="btn" @click=${() => setHz(hz())}>${label}</button>`;

  // Built anew on each update. `live` compares with what the slider really shows, which the user's
  // dragging changes behind the template's back.
  const settings = () => html`
    <div class="qthz" role="status"><b>${hzText(tone.hz)}</b> Hz <span>${noteOfHz(tone.hz)}</span></div>
    <input type="range" id="qtFreq" aria-label="Frequency" aria-valuetext="${hzText(tone.hz)} Hz" min="0" max=${SLIDER_STEPS}
      .value=${live(String(sliderAtHz(tone.hz)))} @input=${(event: Event) => setHz(hzAtSlider(numberOf(event)))}>
    <div class="btnrow qtsteps">
      ${step('−1 octave', () => tone.hz / 2)}${step('−1 Hz', () => tone.hz - 1)}
      <input type="number" id="qtHz" aria-label="Frequency in hertz" min="1" max=${HIGHEST_HZ} step="0.01" value=${plainHz(tone.hz)}
        @input=${(event: Event) => numberOf(event) > 0 && setHz(numberOf(event), true)}
        @change=${() => setHz(tone.hz)}>
      ${step('+1 Hz', () => tone.hz + 1)}${step('+1 octave', () => tone.hz * 2)}
    </div>
    ${qtRow(
      'Common',
      qtChips('Common', COMMON, tone.hz, (hz) => setHz(hz)),
    )}
    ${qtRow(
      'Wave',
      qtChips('Wave', WAVES, tone.wave, (wave) => set({ wave })),
    )}
    ${volumeRow(tone.volume, (volume) => set({ volume }))}
    ${qtRow(
      'Balance',
      html`<div class="qtrange"><input type="range" id="qtPan" min="-100" max="100" .value=${live(String(Math.round(tone.pan * 100)))}
        @input=${(event: Event) => set({ pan: numberOf(event) / 100 })}><output class="qtside">${sideText(tone.pan)}</output></div>`,
      'qtPan',
    )}`;

  // The functions above read `dialog` when they run, so none of them may be called before this
  // assignment.
  const dialog = generatorDialog({
    title: 'Tone generator',
    sub: 'Play a pure tone at any frequency from 20 Hz to 20 kHz. For tuning, testing speakers and headphones, or finding a hum.',
    width: 560,
    settings,
    isPlaying: () => playing !== null,
    play,
    stop,
    note: () => 'Start quiet. Loud or very high tones can hurt your ears and speakers.',
    what: 'tone',
    format: 'wav-16',
    fields: () => html`
      ${qtRow('Length', html`<div class="qtnum"><input type="number" id="qtSecs" min="1" max=${LONGEST} value="10"> seconds</div>`, 'qtSecs')}
      <div class="qtnum"><label class="check"><input type="checkbox" id="qtSweep"> Sweep up to</label>
        <input type="number" id="qtSweepTo" aria-label="Last frequency" min="1" max=${HIGHEST_HZ} value="2000"> Hz</div>`,
    async render(field) {
      // An empty field, a zero or something that isn't a number gives 10 seconds; -5 becomes 1 and
      // 5000 becomes 3600.
      const seconds = clamp(Number(field('qtSecs').value) || 10, 1, LONGEST);
      // null means a steady tone. The end may lie below the start, and the sweep then goes down.
      const end = field('qtSweep').checked
        ? clamp(Number(field('qtSweepTo').value) || 2000, 1, HIGHEST_HZ)
        : null;
      const name =
        end === null ? `Tone ${plainHz(tone.hz)} Hz` : `Sweep ${Math.round(tone.hz)}-${Math.round(end)} Hz`;
      return { ...(await renderTone(tone, seconds, end)), name };
    },
  });
}
