/** Steady noise to sleep, work or calm down by. */
import './generators.css';
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import {
  audioBufferOf,
  getAudioContext,
  masterOutput,
  newChannels,
  openAudioExportDialog,
} from '../../audio/dsp';
import {
  clamp,
  type DialogHandle,
  formatTime,
  icon,
  openDialog,
  showToast,
  stopOtherPlayers,
  withBusy,
} from '../../shell';
import { qtChips, qtRow } from '../frame';
import { layLoop, makeNoiseLoop, NOISE_KINDS, type NoiseKind } from './noise-loop';
import { gainOf } from './tone';

const RATE = 44_100;
const LOOP_SECONDS = 12.5;
const TIMERS = [
  [0, 'Never'],
  [15, '15 min'],
  [30, '30 min'],
  [60, '1 hour'],
  [120, '2 hours'],
  [480, '8 hours'],
] as const;
/** Time constant of the fade, and when it can't be heard any more, in seconds. */
const QUICK = { fade: 0.08, gone: 0.4 } as const;
const SLOW = { fade: 2, gone: 9 } as const;
const SAVED_FADE = 1.5;

const numberOf = (event: Event) => Number((event.target as HTMLInputElement).value);

export function qtNoise(): void {
  let kind: NoiseKind = 'brown';
  let volume = 0.45;
  let minutes = 0;
  let playing: { source: AudioBufferSourceNode; gain: GainNode } | null = null;
  /** When it ends, as the clock tells it: sleeping machines are right about that, too. */
  let deadline = 0;
  let countdown: ReturnType<typeof setInterval> | undefined;
  let dialog: DialogHandle | null = null;
  const loops = new Map<NoiseKind, Float32Array<ArrayBuffer>[]>();

  const loopOf = (colour: NoiseKind) => {
    const loop = loops.get(colour) ?? makeNoiseLoop(colour, RATE, LOOP_SECONDS);
    loops.set(colour, loop);
    return loop;
  };
  const fadeOut = ({ fade, gone }: { fade: number; gone: number }) => {
    if (!playing) return;
    const now = getAudioContext().currentTime;
    playing.gain.gain.setTargetAtTime(0, now, fade);
    playing.source.stop(now + gone);
    playing = null;
  };
  const stop = (how: { fade: number; gone: number } = QUICK) => {
    clearInterval(countdown);
    deadline = 0;
    fadeOut(how);
    dialog?.update();
  };
  const begin = () => {
    const context = getAudioContext();
    const source = new AudioBufferSourceNode(context, {
      buffer: audioBufferOf({ ch: loopOf(kind), sr: RATE }),
      loop: true,
    });
    const gain = new GainNode(context, { gain: 0 });
    gain.gain.setTargetAtTime(gainOf(volume), context.currentTime, 0.15);
    source.connect(gain).connect(masterOutput());
    source.start();
    playing = { source, gain };
  };
  const setTimer = () => {
    clearInterval(countdown);
    deadline = playing && minutes > 0 ? Date.now() + minutes * 60_000 : 0;
    if (deadline === 0) return;
    countdown = setInterval(() => {
      if (Date.now() >= deadline) stop(SLOW);
      else dialog?.update();
    }, 1000);
  };
  const play = () => {
    stopOtherPlayers('noise');
    begin();
    setTimer();
    dialog?.update();
  };
  const choose = (colour: NoiseKind) => {
    kind = colour;
    if (playing) {
      fadeOut(QUICK);
      begin();
    }
    dialog?.update();
  };

  const save = async () => {
    const field = dialog!.ov.querySelector<HTMLInputElement>('#qtMins')!;
    const length = clamp(Number(field.value) || 10, 1, 60);
    const label = NOISE_KINDS.find(([colour]) => colour === kind)![1];
    let ch: Float32Array[];
    try {
      ch = await withBusy('Making the noise', async () => {
        const channels = await newChannels(2, Math.round(length * 60 * RATE));
        for (const [i, channel] of channels.entries()) {
          layLoop(channel, loopOf(kind)[i]!, Math.max(0.1, volume), Math.round(SAVED_FADE * RATE));
        }
        return channels;
      });
    } catch {
      showToast("That's too long for this device. Make it shorter.", 'warn');
      return;
    }
    stop();
    await openAudioExportDialog('mp3-192', { ch, sr: RATE, name: `${label} noise ${length} min`, back: show });
  };

  const body = () => html`<div class="qt">
    ${qtChips(
      'Colour',
      NOISE_KINDS.map(([colour, label]) => [colour, label] as const),
      kind,
      choose,
    )}
    <p class="muted qtkind" role="status">${NOISE_KINDS.find(([colour]) => colour === kind)![2]}</p>
    ${qtRow(
      'Volume',
      html`<div class="qtrange"><input type="range" id="qtVol" min="0" max="100" .value=${live(String(Math.round(volume * 100)))}
        @input=${(event: Event) => {
          volume = numberOf(event) / 100;
          playing?.gain.gain.setTargetAtTime(gainOf(volume), getAudioContext().currentTime, 0.05);
          dialog?.update();
        }}><output id="qtVol-o">${Math.round(volume * 100)}%</output></div>`,
      'qtVol',
    )}
    ${qtRow(
      'Stop after',
      qtChips('Stop after', TIMERS, minutes, (chosen) => {
        minutes = chosen;
        setTimer();
        dialog?.update();
      }),
    )}
    <div class="btnrow qtplay"><button class="btn lg primary" id="qtPlay" @click=${() => (playing ? stop() : play())}>${
      playing ? html`${icon('stop')}Stop` : html`${icon('play')}Play`
    }</button>
      <span class="muted">${deadline ? `Stops in ${formatTime((deadline - Date.now()) / 1000, 0)}` : ''}</span></div>
    <details class="vsec"><summary>Save as a sound file</summary><div class="vsecb qt">
      ${qtRow('Length', html`<div class="qtnum"><input type="number" id="qtMins" min="1" max="60" value="10"> minutes</div>`, 'qtMins')}
      <div class="btnrow"><button class="btn" id="qtSave" @click=${() => void save()}>Save the noise…</button></div>
    </div></details>
  </div>`;

  const show = () => {
    dialog = openDialog({
      title: 'Noise generator',
      sub: 'Steady background noise to focus, sleep, calm a baby or mask sounds around you. It plays on a loop for as long as you like.',
      width: 540,
      body,
      buttons: [{ label: 'Close', onClick: (close) => close() }],
      onClose: () => {
        dialog = null;
        stop();
      },
    });
  };
  show();
}
