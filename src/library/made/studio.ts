/** Where entries of the lists become sound: their notes go through an offline graph of the browser's audio nodes. */
import {
  compressorDelay,
  inBackground,
  type PlanarAudio,
  peakOf,
  renderInBars,
  SETTLING_SECONDS,
} from '../../audio/dsp';
import { yieldToEventLoop } from '../../shell';
import { RECIPES } from './effects';
import type { MadeMusic, MusicVariant, SoundEntry } from './entries';
import { arrangeExtraStyle, barSeconds } from './styles/arrange';
import { masterBus, SYNTH_RATE } from './voices/parts';

/** In which the last notes of a piece and its room die away. */
const RINGS_OUT_SECONDS = 3;
/** What an effect may last beyond its length, to end softly. */
const EFFECT_TAIL_SECONDS = 0.2;

/** For sound of that length which goes through the master bus. */
export function contextOf(seconds: number): OfflineAudioContext {
  return new OfflineAudioContext(2, Math.ceil((seconds + SETTLING_SECONDS) * SYNTH_RATE), SYNTH_RATE);
}

export async function renderMusic(entry: MadeMusic | MusicVariant): Promise<PlanarAudio> {
  const seconds = barSeconds(entry);
  const context = contextOf(seconds * entry.bars + RINGS_OUT_SECONDS);
  const piece = arrangeExtraStyle(context, entry);
  // The room alone takes the browser a while to make.
  await yieldToEventLoop();
  const rendered = await renderInBars(context, entry.bars, seconds, (bar) => piece.playBar(bar));
  const { ch, sr } = await finish(rendered);
  return { ch: await inBackground('masterMusic', [ch, sr]), sr };
}

export async function renderEffect({ k, len }: SoundEntry): Promise<PlanarAudio> {
  const context = contextOf(len + EFFECT_TAIL_SECONDS);
  const level = new GainNode(context, { gain: 0.85 });
  level.connect(masterBus(context));
  RECIPES[k]!(context, level);
  return finish(await context.startRendering());
}

const QUIET = 0.0001;
const SHORTEST = 4410;
const TAIL = 2205;
/** About -1 dB. */
const PEAK = 0.89;
const MOST_GAIN = 4;

/** Without the silence at its end, and as loud as the others. */
export async function finish(rendered: AudioBuffer, shortest = SHORTEST): Promise<PlanarAudio> {
  const late = compressorDelay(SYNTH_RATE) + Math.round(SETTLING_SECONDS * SYNTH_RATE);
  const heard = [0, 1].map((channel) => rendered.getChannelData(channel).subarray(late));
  const isQuiet = (at: number) => heard.every((channel) => Math.abs(channel[at]!) < QUIET);
  let end = heard[0]!.length;
  while (end > shortest && isQuiet(end - 1)) end--;
  const ch = heard.map((channel) => channel.subarray(0, end + TAIL));
  await yieldToEventLoop();
  const gain = Math.min(MOST_GAIN, PEAK / Math.max(0.000001, peakOf(ch)));
  for (const channel of ch) {
    await yieldToEventLoop();
    for (let i = 0; i < channel.length; i++) channel[i]! *= gain;
    // What still rings at the end would break off with a click.
    for (let left = 0; left < TAIL; left++) channel[channel.length - 1 - left]! *= left / TAIL;
  }
  return { ch, sr: SYNTH_RATE };
}
