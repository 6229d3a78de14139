/** Steady noise to sleep, work or calm down by. */
import { html } from 'lit-html';
import { audioBufferOf, getAudioContext, masterOutput, newChannels } from '../../audio/dsp';
import { clamp, formatTime, stopOtherPlayers } from '../../shell';
import { qtChips, qtRow } from '../frame';
import { generatorDialog, volumeRow } from './generator-dialog';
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

export function qtNoise(): void {
  let kind: NoiseKind = 'brown';
  let volume = 0.45;
  let minutes = 0;
  let playing: { source: AudioBufferSourceNode; gain: GainNode } | null = null;
  /** When it ends, as the clock tells it: sleeping machines are right about that, too. */
  let deadline = 0;
  let countdown: ReturnType<typeof setInterval> | undefined;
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
    dialog.update();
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
      else dialog.update();
    }, 1000);
  };
  const play = () => {
    stopOtherPlayers('noise');
    begin();
    setTimer();
    dialog.update();
  };
  const choose = (colour: NoiseKind) => {
    kind = colour;
    if (playing) {
      fadeOut(QUICK);
      begin();
      setTimer();
    }
    dialog.update();
  };

  const setVolume = (chosen: number) => {
    volume = chosen;
    playing?.gain.gain.setTargetAtTime(gainOf(volume), getAudioContext().currentTime, 0.05);
    dialog.update();
  };

  const settings = () => {
    const [, , about] = NOISE_KINDS.find(([colour]) => colour === kind)!;
    return html`
      ${qtChips(
        'Colour',
        NOISE_KINDS.map(([colour, label]) => [colour, label] as const),
        kind,
        choose,
      )}
      <p class="muted qtkind" role="status">${about}</p>
      ${volumeRow(volume, setVolume)}
      ${qtRow(
        'Stop after',
        qtChips('Stop after', TIMERS, minutes, (chosen) => {
          minutes = chosen;
          setTimer();
          dialog.update();
        }),
      )}`;
  };

  const dialog = generatorDialog({
    title: 'Noise generator',
    sub: 'Steady background noise to focus, sleep, calm a baby or mask sounds around you. It plays on a loop for as long as you like.',
    width: 540,
    settings,
    isPlaying: () => playing !== null,
    play,
    stop,
    note: () => (deadline ? `Stops in ${formatTime((deadline - Date.now()) / 1000, 0)}` : ''),
    what: 'noise',
    format: 'mp3-192',
    fields: () =>
      qtRow(
        'Length',
        html`<div class="qtnum"><input type="number" id="qtMins" min="1" max="60" value="10"> minutes</div>`,
        'qtMins',
      ),
    async render(field) {
      const length = clamp(Number(field('qtMins').value) || 10, 1, 60);
      const [, label] = NOISE_KINDS.find(([colour]) => colour === kind)!;
      const ch = await newChannels(2, Math.round(length * 60 * RATE));
      for (const [i, channel] of ch.entries()) {
        layLoop(channel, loopOf(kind)[i]!, Math.max(0.1, volume), Math.round(SAVED_FADE * RATE));
      }
      return { ch, sr: RATE, name: `${label} noise ${length} min` };
    },
  });
}
