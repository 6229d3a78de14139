/** Turns an entry of the music list into a piece that can be played bar by bar. */
import type { MadeMusic, MusicVariant } from '../entries';
import { masterBus, reverbSend } from '../voices/parts';
import { Bar, type Buses, type Chord, type Style } from './bar';
import { BASE_STYLES } from './base-styles';
import { BASE_CHORDS, EXTRA_CHORDS } from './chords';
import { EXTRA_STYLES } from './extra-styles';

export interface Arrangement {
  /** With the time in which the last notes and the room die away. */
  seconds: number;
  /** Seconds of a bar. */
  bar: number;
  /** Puts all notes of a bar into the context. Bars are wanted one after the other. */
  playBar(index: number): void;
}

const RINGS_OUT_SECONDS = 3;

/** How far the chords duck at every beat, for styles in which they do: a gain. */
const PUMP: Readonly<Record<string, number>> = { synthwave: 0.55, tropical: 0.55, future: 0.25 };

const DUCKS_IN_SECONDS = 0.004;

function chordsOf(entry: MadeMusic | MusicVariant): readonly Chord[] {
  if (!('base' in entry)) return (EXTRA_CHORDS[entry.k] ?? BASE_CHORDS[entry.k])!;
  const chords = (EXTRA_CHORDS[entry.base] ?? BASE_CHORDS[entry.base])!;
  return entry.order.map((place) => chords[place]!.map((note) => note + entry.tr));
}

export function arrange(context: BaseAudioContext, entry: MadeMusic | MusicVariant): Arrangement {
  const style = 'base' in entry ? entry.base : entry.k;
  const play = (EXTRA_STYLES[style] ?? BASE_STYLES[style])!;
  const { buses, duck } = makeBuses(context, PUMP[style]);
  const piece = { context, buses, chords: chordsOf(entry), bpm: entry.bpm, bars: entry.bars };
  const bar = 240 / entry.bpm;
  return {
    seconds: entry.bars * bar + RINGS_OUT_SECONDS,
    bar,
    playBar(index) {
      const playing = new Bar(piece, index);
      duck?.(playing);
      play(playing);
    },
  };
}

function makeBuses(context: BaseAudioContext, depth?: number): { buses: Buses; duck?: Style } {
  const master = masterBus(context);
  const room = reverbSend(context, master, 2.4, 0.5, 0.28);
  const bus = (...into: AudioNode[]) => {
    const node = new GainNode(context);
    for (const next of into) node.connect(next);
    return node;
  };
  const [dry, wet] = [bus(master), bus(master, room)];
  if (depth === undefined) return { buses: { dry, wet, pump: wet } };
  const pump = bus(master, room);
  return {
    buses: { dry, wet, pump },
    duck(bar) {
      bar.each(4, (time) => {
        // Gone down when the beat comes, or chords that go on would click.
        if (time > 0) pump.gain.setValueAtTime(1, time - DUCKS_IN_SECONDS);
        pump.gain.linearRampToValueAtTime(depth, time);
        pump.gain.linearRampToValueAtTime(1, time + 0.55 * bar.beat);
      });
    },
  };
}
