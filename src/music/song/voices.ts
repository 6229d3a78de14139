/** Two ways to hear the song: all of it at any speed, or a part that comes round without a gap. */
import { audioBufferOf, type Channels, dsp, encodeWav, getAudioContext, masterOutput } from '../../audio/dsp';
import { clamp } from '../../shell';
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

/** Both ends are faded for so long, in seconds, or the joint would click. */
const JOINT = 0.003;

function smoothEnds(ch: Channels, sr: number): void {
  const length = Math.round(JOINT * sr);
  for (const channel of ch) {
    for (let i = 0; i < length && i < channel.length; i++) {
      const gain = i / length;
      channel[i]! *= gain;
      channel[channel.length - 1 - i]! *= gain;
    }
  }
}

/** The part at its speed, as sound of its own: the audio clock itself sends it round. */
export async function playPart(
  { ch, r }: Processed,
  { from: start, to: end }: { from: number; to: number },
  from: number,
): Promise<Voice> {
  const { sr, speed } = SG;
  const cut = ch.map((channel) => channel.slice(Math.round((start / r) * sr), Math.round((end / r) * sr)));
  const part = speed === r ? cut : await dsp('stretch', cut, sr, { rate: speed / r });
  smoothEnds(part, sr);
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
