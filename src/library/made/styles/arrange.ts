/** Turns an entry of the music list into a piece that can be played bar by bar. */
import type { MadeMusic, MusicVariant } from '../entries';
import { masterBus, reverbSend } from '../voices/parts';
import { Bar, type Buses, type Chord, type Style } from './bar';
import { BASE_PARTS } from './base-parts';
import { BASE_CHORDS, EXTRA_CHORDS } from './chords';
import { ENDINGS } from './endings';
import { EXTRA_PARTS } from './extra-parts';

type Entry = MadeMusic | MusicVariant;

export interface Arrangement {
  /** Puts all notes of a bar into the context. Bars are wanted one after the other. */
  playBar(index: number): void;
}

/** Of one bar. */
export function barSeconds({ bpm }: Entry): number {
  return 240 / bpm;
}

/** How far the chords duck at every beat, for styles in which they do: a gain. */
const PUMP: Readonly<Record<string, number>> = { synthwave: 0.55, tropical: 0.55, future: 0.25 };

const DUCKS_IN_SECONDS = 0.004;

/** How much louder chords and melody are in styles whose drums would cover them on the speaker of a phone. */
const LOUDER_CHORDS: Readonly<Record<string, number>> = {
  reggaeton: 2.2,
  hiphop: 1.8,
  afro: 1.6,
  lofi: 1.4,
  trap: 1.4,
};

/** The way in, for pieces of every style. */
export function arrangeExtraStyle(context: BaseAudioContext, entry: Entry): Arrangement {
  const style = 'base' in entry ? entry.base : entry.k;
  const buses = makeBuses(context, LOUDER_CHORDS[style], PUMP[style]);
  const chords = EXTRA_CHORDS[style];
  return chords
    ? arrange(context, entry, chords, EXTRA_PARTS[style]!, buses)
    : arrange(context, entry, BASE_CHORDS[style]!, BASE_PARTS[style]!, buses);
}

function arrange(
  context: BaseAudioContext,
  entry: Entry,
  own: readonly Chord[],
  play: Style,
  { buses, duck }: ReturnType<typeof makeBuses>,
): Arrangement {
  const [style, higher] = 'base' in entry ? [entry.base, entry.tr] : [entry.k, 0];
  const raised = own.map((chord) => chord.map((note) => note + higher));
  const chords = 'base' in entry ? entry.order.map((place) => raised[place]!) : raised;
  const ending = ENDINGS[style];
  const piece = { context, buses, chords, beat: barSeconds(entry) / 4, bars: entry.bars };
  return {
    playBar(index) {
      const bar = new Bar(piece, index);
      duck?.(bar);
      play(bar);
      if (bar.isLast) ending?.play(new Bar({ ...piece, chords: [raised[ending.chord ?? 0]!] }, index));
    },
  };
}

/** Measured against recorded music: or all but the bass would be lost on small speakers. */
const LOW_GAIN = 0.45;
const WET_GAIN = 1.6;

function makeBuses(context: BaseAudioContext, louder = 1, depth?: number): { buses: Buses; duck?: Style } {
  const master = masterBus(context);
  const room = reverbSend(context, master, 2.4, 0.5, 0.28);
  const bus = (gain: number, ...into: AudioNode[]) => {
    const node = new GainNode(context, { gain });
    for (const next of into) node.connect(next);
    return node;
  };
  const wet = bus(louder * WET_GAIN, master, room);
  const buses = { dry: bus(1, master), low: bus(LOW_GAIN, master), wet, pump: wet };
  if (depth === undefined) return { buses };
  const pump = bus(1, wet);
  return {
    buses: { ...buses, pump },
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
