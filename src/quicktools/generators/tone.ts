/** Frequencies as people set and read them, and tones as sound. */
import { clamp } from '../../shell';

export const HIGHEST_HZ = 22_000;
/** Where the slider begins; it spans three powers of ten. */
const SLIDER_HZ = 20;
const SLIDER_SPAN = 1000;
export const SLIDER_STEPS = 1000;

const roundHz = (hz: number) => Math.round(hz * 100) / 100;

export const hzAtSlider = (position: number) => roundHz(SLIDER_HZ * SLIDER_SPAN ** (position / SLIDER_STEPS));

export const sliderAtHz = (hz: number) =>
  Math.round((Math.log(Math.max(SLIDER_HZ, hz) / SLIDER_HZ) / Math.log(SLIDER_SPAN)) * SLIDER_STEPS);

const NAMES = ['C', 'C♯', 'D', 'D♯', 'E', 'F', 'F♯', 'G', 'G♯', 'A', 'A♯', 'B'] as const;

/** The nearest note, and how far off it is: "A4 +20¢". */
export function noteOfHz(hz: number): string {
  const pitch = 12 * Math.log2(hz / 440) + 69;
  const note = Math.round(pitch);
  const cents = Math.round((pitch - note) * 100);
  const off = cents === 0 ? '' : ` ${cents > 0 ? '+' : ''}${cents}¢`;
  return `${NAMES[((note % 12) + 12) % 12]}${Math.floor(note / 12) - 1}${off}`;
}

export interface Tone {
  hz: number;
  wave: OscillatorType;
  /** 0 to 1, as the slider shows it. */
  volume: number;
  /** -1 is left. */
  pan: number;
}

/** Ears take a loudness for twice as much when its power is far more than that. */
export const gainOf = (volume: number) => volume ** 2;

const RATE = 48_000;
const EDGE_SECONDS = 0.01;
/** Other waves have overtones, which are louder. */
const EDGY_LEVEL = 0.6;
const SOFTEST = 0.05;

/** The tone as sound; with `end` it glides there. */
export async function renderTone({ hz, wave, volume, pan }: Tone, seconds: number, end: number | null) {
  const context = new OfflineAudioContext(2, Math.round(seconds * RATE), RATE);
  const tone = new OscillatorNode(context, { type: wave, frequency: hz });
  tone.frequency.setValueAtTime(hz, 0);
  if (end !== null) tone.frequency.exponentialRampToValueAtTime(end, seconds);
  const level = Math.max(SOFTEST, gainOf(volume)) * (wave === 'sine' ? 1 : EDGY_LEVEL);
  const gain = new GainNode(context, { gain: 0 });
  gain.gain.setValueAtTime(0, 0);
  gain.gain.linearRampToValueAtTime(level, EDGE_SECONDS);
  gain.gain.setValueAtTime(level, seconds - EDGE_SECONDS);
  gain.gain.linearRampToValueAtTime(0, seconds);
  tone.connect(gain).connect(new StereoPannerNode(context, { pan })).connect(context.destination);
  tone.start();
  tone.stop(seconds);
  const sound = await context.startRendering();
  return { ch: [sound.getChannelData(0), sound.getChannelData(1)], sr: RATE };
}

/** 440.5, or 1,000. */
export const hzText = (hz: number) => roundHz(hz).toLocaleString('en', { maximumFractionDigits: 2 });
export const plainHz = (hz: number) => String(roundHz(hz));
export const keptHz = (hz: number) => clamp(Number.isNaN(hz) ? 440 : hz, 1, HIGHEST_HZ);
