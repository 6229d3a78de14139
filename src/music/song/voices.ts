/** Two ways to hear the song: all of it at any speed, or a part that comes round without a gap. */
import { audioBufferOf, type Channels, dsp, encodeWav, getAudioContext, masterOutput } from '../../audio/dsp';
import { clamp } from '../../shell';
import { closeLoop } from './loop';
import type { Processed } from './processed';
import { SG } from './state';

export interface Voice {
  /** Where the song is at a time of the audio clock, in its own seconds. */
  at(time: number): number;
  stop(): void;
  /** False when a new voice is needed for it. */
  setSpeed(speed: number): boolean;
}

let element: HTMLAudioElement | null = null;
let address = '';
let held: Channels | null = null;

export function releaseSong(): void {
  element?.pause();
  element?.removeAttribute('src');
  URL.revokeObjectURL(address);
  address = '';
  held = null;
}

function songElement({ ch }: Processed): HTMLAudioElement {
  if (!element) {
    element = new Audio();
    element.preservesPitch = true;
    getAudioContext().createMediaElementSource(element).connect(masterOutput());
  }
  if (held !== ch) {
    releaseSong();
    address = URL.createObjectURL(new Blob([encodeWav(ch, SG.sr, 16)], { type: 'audio/wav' }));
    element.src = address;
    held = ch;
  }
  return element;
}

/** The browser changes the speed while it plays, and keeps the pitch. */
export async function playWhole(sound: Processed, from: number, ended: () => void): Promise<Voice> {
  const player = songElement(sound);
  const context = getAudioContext();
  const { r } = sound;
  player.currentTime = from / r;
  player.playbackRate = SG.speed / r;
  player.onended = ended;
  await player.play();
  return {
    at: (time) => (player.currentTime + (time - context.currentTime) * player.playbackRate) * r,
    stop() {
      // Another voice may play from the element by now.
      if (player.onended !== ended) return;
      player.onended = null;
      player.pause();
    },
    setSpeed(speed) {
      player.playbackRate = speed / r;
      return true;
    },
  };
}

/** So much of what comes before is made along with the part: the first moments of stretched sound are rough. */
const LEAD = 0.1;

/** The part at its speed, as sound of its own: the audio clock itself sends it round. */
export async function playPart(
  { ch, r }: Processed,
  { from: start, to: end }: { from: number; to: number },
  from: number,
): Promise<Voice> {
  const { sr, speed } = SG;
  const rate = speed / r;
  const [first, last] = [start, end].map((time) => Math.round((time / r) * sr)) as [number, number];
  const before = Math.min(first, Math.round(LEAD * sr));
  const cut = ch.map((channel) => channel.slice(first - before, last));
  const made = rate === 1 ? cut : await dsp('stretch', cut, sr, { rate });
  const part = closeLoop(made, sr, Math.round(before / rate));
  const context = getAudioContext();
  const buffer = audioBufferOf({ ch: part, sr });
  const source = new AudioBufferSourceNode(context, { buffer, loop: true });
  source.connect(masterOutput());
  const into = clamp((from - start) / speed, 0, buffer.duration);
  const began = context.currentTime - into;
  source.start(0, into);
  return {
    at: (time) => start + ((Math.max(0, time - began) % buffer.duration) / buffer.duration) * (end - start),
    stop: () => source.stop(),
    setSpeed: () => false,
  };
}
