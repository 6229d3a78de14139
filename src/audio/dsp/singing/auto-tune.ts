/** "Auto-tune": puts singing in tune, by itself or out of a song. */
import { failureCode, isCancel } from '../../../shell';
import { choice, num, presets, range } from '../effects/params';
import type { EffectDef, EffectRun } from '../effects/types';
import { mixSounds, separateVocals, toMono } from '../models/separate';
import { NOTE_NAMES } from '../music/key';
import type { Channels } from '../types';
import { inBackground } from '../work/background';
import { segmentNotes } from './notes';
import { resynthesizePitch } from './resynthesize';
import { retuneCurve, SCALE_STEPS, type Scale } from './retune';
import { isSungToMusic, keyOfSinging } from './sung-key';

/**
 * Names for the closing message. The `Record` type demands an entry for each scale in
 * `SCALE_STEPS`.
 */
const SCALE_NAMES: Record<Scale, string> = {
  major: 'major',
  minor: 'minor',
  harmonic: 'harmonic minor',
  pentatonic: 'major pentatonic',
  minpent: 'minor pentatonic',
  blues: 'blues',
  chromatic: 'all notes',
};

/**
 * Frames with a pitch, counted wherever they lie, not in a row.
 */
const FEWEST_FRAMES = 10;

/**
 * Both lists have as many channels as the song they came from.
 */
interface Split {
  voice: Channels;
  music: Channels;
}

interface StretchSplit extends Split {
  /** Where the stretch begins in its memory, and its length. */
  at: number;
  length: number;
}

/**
 * The last song that was taken apart, by its memory: both parts go when the song itself does. Samples are never changed
 * in place, so the same stretch of the same memory is the same sound.
 */
let lastSplit = new WeakMap<ArrayBufferLike, StretchSplit>();

/**
 * Answers the kept parts if `ch` starts at the same place in the same memory and is as long. `ch`
 * needs at least one channel. When `split` fails nothing is stored, so the next run tries again.
 */
async function splitOnce(ch: Channels, split: () => Promise<Split>): Promise<Split> {
  const { buffer, byteOffset: at, length } = ch[0]!;
  const known = lastSplit.get(buffer);
  // A view that leaves out the first 100 samples shares the buffer but starts at byte 400, so it
  // counts as another sound.
  if (known?.at === at && known.length === length) return known;
  const made = { ...(await split()), at, length };
  // A new map instead of another entry: only one split is kept, and the one before can be freed
  // even while its song lives on.
  lastSplit = new WeakMap([[buffer, made]]);
  return made;
}

/**
 * Finds out whether there is music, separates the voice if so, hears its melody, settles key and
 * scale, then moves the pitch and mixes the music back in. Answers null, with the reason in
 * `job.msg`, when there is nothing to tune.
 */
export const runAutoTune: EffectRun = async (channels, sr, values, progress = () => {}, job = {}) => {
  const { signal } = job;
  // Fits a step's own 0 to 1 into its part of the whole: halfway through `within(0.1, 0.6)`
  // reports 0.35.
  const within = (from: number, to: number) => (fraction: number) => progress(from + (to - from) * fraction);

  const isSong =
    values['source'] === 'song' || (values['source'] === 'auto' && (await isSungToMusic(channels, sr, signal)));
  progress(0.1);

  let voice = channels;
  let music: Channels | null = null;
  let couldNotSplit = false;
  if (isSong) {
    try {
      const parts = await splitOnce(channels, async () => {
        const quality = values['preview'] ? 'fast' : 'best';
        const made = await separateVocals(channels, sr, quality, within(0.1, 0.6), false, signal);
        const like = async (ch: Channels) => {
          if (ch.length === channels.length) return ch;
          const [mono] = await toMono(ch);
          // One mono array serves as every channel, which works because samples are never written
          // in place.
          return channels.map(() => mono!);
        };
        return { voice: await like(made.vocals), music: await like(made.inst) };
      });
      voice = parts.voice;
      music = parts.music;
    } catch (error) {
      // A cancel has to get out here, or it would pass for a failed separation and the whole mix
      // would be tuned.
      if (isCancel(error)) throw error;
      // Who asked for a song gets the error; with 'auto' the run goes on with the unseparated
      // sound, and the message says so.
      if (values['source'] === 'song') {
        throw new Error(`couldn't separate the voice from the music: ${failureCode(error)}`, { cause: error });
      }
      couldNotSplit = true;
    }
  }

  const from = music ? 0.6 : 0.1;
  const { f0, hop } = await inBackground('hearSinging', [voice, sr], signal);
  progress(from + 0.15);
  if (f0.filter((pitch) => pitch > 0).length < FEWEST_FRAMES) {
    job.msg = 'No singing or clear pitch found';
    return null;
  }

  let key = Number(values['key']);
  let scale = String(values['scale']);
  // One hearing serves both settings, but only those on 'auto' take its answer. It listens to the
  // full sound, not just the voice.
  if (values['key'] === 'auto' || scale === 'auto') {
    const sung = { notes: segmentNotes(f0).notes, toMusic: isSong };
    const heard = await keyOfSinging(channels, sr, sung, signal);
    if (values['key'] === 'auto') key = heard.tonic;
    if (scale === 'auto') scale = heard.mode;
  }
  const known: Scale = scale in SCALE_STEPS ? (scale as Scale) : 'major';
  const how = { speed: num(values['speed']), keep: num(values['keep']), str: num(values['str']) };
  // At a speed of 15 ms and frames of 10 ms, each frame covers about 49% of the way still to go;
  // at 0 the pitch jumps at once.
  const curve = retuneCurve(f0, hop, key, SCALE_STEPS[known], how);
  // Enough pitched frames can still give no note, when they come in runs shorter than five.
  if (curve.notes === 0) {
    job.msg = 'No clear sung notes found';
    return null;
  }

  // `voice` itself stays untouched, so the kept split can serve the next run with other settings.
  let tuned = await resynthesizePitch(
    voice,
    sr,
    { f0, hop, shift: curve.shift },
    within(from + 0.15, 0.98),
    signal,
  );
  if (music) tuned = await mixSounds([tuned, 1], [music, 1]);
  const moved = curve.changed > 0 ? `${curve.changed} moved to a different note, ` : '';
  const suffix = music
    ? ' · tuned the vocal only, music kept as it was'
    : couldNotSplit
      ? " · couldn't separate the voice here, so the whole mix was tuned"
      : '';
  job.msg = `${NOTE_NAMES[key]} ${SCALE_NAMES[known]} · ${curve.notes} notes, ${moved}average ${Math.round(curve.avg)} cents${suffix}`;
  return tuned;
};

/**
 * Each preset lists speed, keep and amount in that order and leaves key, scale and source alone.
 * The values of 'key' are places in `NOTE_NAMES`, as text, which `runAutoTune` turns back into
 * numbers.
 */
export const autoTune: EffectDef = {
  label: 'Auto-tune',
  desc: 'Put singing in tune, from a natural touch-up to the robotic effect. Works on a bare vocal or a full song',
  group: 'Music',
  heavy: true,
  params: [
    choice('key', 'Key', 'auto', [
      ['auto', 'Find it for me'],
      ...NOTE_NAMES.map((name, i) => [String(i), name] as const),
    ]),
    choice('scale', 'Scale', 'auto', [
      ['auto', 'Find it for me'],
      ['major', 'Major'],
      ['minor', 'Minor'],
      ['harmonic', 'Harmonic minor'],
      ['pentatonic', 'Major pentatonic'],
      ['minpent', 'Minor pentatonic'],
      ['blues', 'Blues'],
      ['chromatic', 'All notes'],
    ]),
    range('speed', 'Retune speed', 15, [0, 200, 5], 'ms'),
    range('keep', 'Keep natural vibrato', 40, [0, 100, 5], '%'),
    range('str', 'Amount', 100, [10, 100, 5], '%'),
    choice('source', 'Audio', 'auto', [
      ['auto', 'Find out for me'],
      ['vocal', 'Just the voice'],
      ['song', 'Full song (tune only the voice)'],
    ]),
  ],
  presets: presets(['speed', 'keep', 'str'], {
    Natural: [45, 85, 100],
    'Modern pop': [15, 40, 100],
    'Robot (hard tune)': [0, 0, 100],
    Gentle: [80, 100, 60],
  }),
  run: runAutoTune,
};
