/** Playing recorded notes, which are fetched when an instrument is first used. */
import { getAudioContext } from '../../../audio/dsp';
import { once, showToast, withBusy } from '../../../shell';
import { blendLoop, type Loop } from './loop';
import {
  noteNameToMidi,
  SAMPLE_FOLDERS,
  SAMPLED_INSTRUMENTS,
  type SampledKey,
  type SampledSpec,
  type SampleFolder,
} from './sample-table';
import { SYNTHS } from './synths';
import { letGo, type PlayNote, SILENT } from './voice';

export interface Sample {
  note: number;
  buffer: AudioBuffer;
  /** The part that a held note repeats. */
  loop?: Loop;
}

/** A folder's notes, from the lowest up. */
export type SampleLayer = readonly Sample[];

async function fetchNote(folder: SampleFolder, name: string): Promise<Sample | null> {
  try {
    const answer = await fetch(`/samples/${folder}/${name}.mp3`);
    if (!answer.ok) return null;
    const buffer = await getAudioContext().decodeAudioData(await answer.arrayBuffer());
    return { note: noteNameToMidi(name), buffer };
  } catch {
    return null;
  }
}

async function loadFolder(folder: SampleFolder): Promise<SampleLayer> {
  const notes = await Promise.all(SAMPLE_FOLDERS[folder].split(' ').map((name) => fetchNote(folder, name)));
  const found = notes.filter((sample) => sample !== null).sort((a, b) => a.note - b.note);
  if (found.length === 0) throw new Error('samples');
  return found;
}

/** Instruments may share a folder. */
const folders = new Map<SampleFolder, () => Promise<SampleLayer>>();

function folderOf(name: SampleFolder): Promise<SampleLayer> {
  let load = folders.get(name);
  if (!load) {
    load = once(() => loadFolder(name));
    folders.set(name, load);
  }
  return load();
}

const layersOf = new Map<SampledKey, readonly SampleLayer[]>();

export function isSampled(key: string): key is SampledKey {
  return Object.hasOwn(SAMPLED_INSTRUMENTS, key);
}

/** The instrument's recordings; `null` for one that has none. After a failure the next call tries again. */
export async function ksLoadSamples(key: string): Promise<readonly SampleLayer[] | null> {
  if (!isSampled(key)) return null;
  const known = layersOf.get(key);
  if (known) return known;
  const spec: SampledSpec = SAMPLED_INSTRUMENTS[key];
  const names = spec.folders.filter((name) => name !== undefined);
  const layers = await Promise.all(names.map(folderOf));
  if (spec.loops) for (const sample of layers.flat()) sample.loop ??= blendLoop(sample.buffer, sample.note);
  layersOf.set(key, layers);
  return layers;
}

/** Whether the instrument sounds as it should at once. */
export function isLoaded(key: string): boolean {
  return !isSampled(key) || layersOf.has(key);
}

/** Of two that are equally near, the lower one. */
function nearest(layer: SampleLayer, pitch: number): Sample {
  return layer.reduce((best, sample) =>
    Math.abs(sample.note - pitch) < Math.abs(best.note - pitch) ? sample : best,
  );
}

function playSampledNote(
  spec: SampledSpec,
  layers: readonly SampleLayer[],
  ...[context, destination, pitch, time, duration, velocity]: Parameters<PlayNote>
): void {
  const isUpper = spec.split !== undefined && pitch >= spec.split;
  const layer = (isUpper && layers[1]) || layers[0];
  if (!layer) return;
  const { buffer, note, loop } = nearest(layer, pitch);
  const source = new AudioBufferSourceNode(context, { buffer, playbackRate: 2 ** ((pitch - note) / 12) });
  if (loop) Object.assign(source, { loop: true, loopStart: loop.start, loopEnd: loop.end });

  const { attack = 0.003, release } = spec;
  const released = time + Math.max(duration, attack + 0.02);
  const out = new GainNode(context, { gain: 0 });
  out.gain.setValueAtTime(SILENT, time);
  out.gain.linearRampToValueAtTime(Math.max(SILENT, velocity ** 1.4 * spec.gain), time + attack);
  letGo(out.gain, released, SILENT, release / 4);
  out.connect(destination);

  if (spec.darkens) {
    const filter = new BiquadFilterNode(context, { type: 'lowpass', frequency: 1800 + velocity ** 2 * 16000 });
    source.connect(filter).connect(out);
  } else source.connect(out);
  source.start(time);
  source.stop(released + 1.6 * release + 0.05);
}

/** Plays the recordings; until they are there, which the first note sees to, a synthesised instrument. */
export function sampledVoice(key: SampledKey): PlayNote {
  const spec: SampledSpec = SAMPLED_INSTRUMENTS[key];
  return (...note) => {
    const layers = layersOf.get(key);
    if (layers) {
      playSampledNote(spec, layers, ...note);
      return;
    }
    ksLoadSamples(key).catch(() => {});
    SYNTHS[spec.standIn].play(...note);
  };
}

/** Fetches what the instruments need. Where that fails the user is told, and their stand-ins play. */
export async function ksPreloadInstruments(keys: readonly string[]): Promise<boolean> {
  const missing = [...new Set(keys)].filter((key) => !isLoaded(key));
  if (missing.length === 0) return true;
  const results = await withBusy('Loading instruments', () => Promise.allSettled(missing.map(ksLoadSamples)));
  if (results.every(({ status }) => status === 'fulfilled')) return true;
  showToast(
    "Some instrument sounds couldn't load, so synth sounds are used instead. Check your connection.",
    'warn',
  );
  return false;
}
