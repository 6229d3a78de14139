/**
 * The mixer in files: as it plays, but only of the nodes that change something, and the same however many pieces a
 * mix is made in.
 */
import { compressorDelay, inBackground } from '../../../audio/dsp';
import { dbToGain } from '../../../shell';
import { type VideoDocument, VX, vDuration, type vMixAudio } from '../../core';
import { automationAt, panOf } from './automation';
import { isTrackHeard, mixOf, mixTrackKeys, trackStrip } from './model';
import { BAND_KEYS, BANDS, compressionOf, isStripFlat, makeupOf, STEREO } from './strip-sound';
import { ceilingOf } from './targets';
import type { AutomationPoint, VideoMixTrack } from './types';

/** Filters, compressors and the limiter have forgotten after this long what came before. */
const SETTLED = 1;
/** What the limiter looks ahead, and more. */
const AHEAD = 0.05;
/**
 * Pieces begin on a 25th of a second: a whole number of samples, of the blocks in which browsers compute, and of the
 * points of recorded moves.
 */
const GRID = 25;
const POINTS_PER_SECOND = 50;

// ---------------------------------------------------------------- The nodes

const strips = new WeakMap<BaseAudioContext, Map<string, AudioNode>>();

const isCompressed = (project: VideoDocument) =>
  mixTrackKeys(project).some((key) => trackStrip(key, project).comp > 0);

const isShaped = (strip: VideoMixTrack) => strip.comp > 0 || BAND_KEYS.some((band) => strip[band]);

/** Filters and compressors take longer than all else in a mix: tracks with some are computed side by side. */
export function trackGroup(key: string, project: VideoDocument): string | null {
  if (!isTrackHeard(key, project)) return null;
  return isShaped(trackStrip(key, project)) ? key : '';
}

/** Where a track's sounds go in while a file is mixed. */
export function fileInput(
  context: BaseAudioContext,
  destination: AudioNode,
  key: string,
  from: number,
  to: number,
  project: VideoDocument,
): AudioNode {
  const known = strips.get(context) ?? new Map<string, AudioNode>();
  strips.set(context, known);
  let input = known.get(key);
  if (!input) {
    input = makeStrip(context, destination, key, from, to, project);
    known.set(key, input);
  }
  return input;
}

function makeStrip(
  context: BaseAudioContext,
  destination: AudioNode,
  key: string,
  from: number,
  to: number,
  project: VideoDocument,
): AudioNode {
  const strip = trackStrip(key, project);
  const { bus, master } = mixOf(project);
  const after = dbToGain(bus[strip.role] + master);
  const delayed = isCompressed(project);
  if (isStripFlat(strip) && !delayed && after === 1) return destination;

  const input = new GainNode(context, { gain: dbToGain(strip.vol), ...STEREO });
  const nodes: AudioNode[] = [];
  follow(input.gain, strip.av, (db) => dbToGain(db), from, to);
  for (const band of BAND_KEYS) if (strip[band]) nodes.push(BANDS[band](context, strip[band]));
  if (strip.comp) nodes.push(new DynamicsCompressorNode(context, compressionOf(strip.comp)));
  // The other tracks stay in step with those that are compressed.
  else if (delayed) {
    const delayTime = compressorDelay(context.sampleRate) / context.sampleRate;
    nodes.push(new DelayNode(context, { delayTime }));
  }
  nodes.push(new GainNode(context, { gain: makeupOf(strip.comp) * after }));
  if (strip.pan || strip.ap?.length) {
    const panner = new StereoPannerNode(context, { pan: panOf(strip.pan) });
    follow(panner.pan, strip.ap, panOf, from, to);
    nodes.push(panner);
  }
  nodes.reduce((before, node) => before.connect(node), input as AudioNode).connect(destination);
  return input;
}

/** Lays recorded moves on a setting. */
function follow(
  param: AudioParam,
  moves: readonly AutomationPoint[] | undefined,
  settingOf: (recorded: number) => number,
  from: number,
  to: number,
): void {
  if (!moves?.length) return;
  const steps = Math.max(1, Math.round((to - from) * POINTS_PER_SECOND));
  const curve = Float32Array.from({ length: steps + 1 }, (_, k) =>
    settingOf(automationAt(moves, from + ((to - from) * k) / steps, 0)),
  );
  param.setValueCurveAtTime(curve, 0, to - from);
}

// ---------------------------------------------------------------- The mix

type Mix = (...given: Parameters<typeof vMixAudio>) => ReturnType<typeof vMixAudio>;

/** What a mix needs before and after the stretch that is asked for; null when the mixer has nothing to do. */
async function marginsOf(project: VideoDocument, rate: number) {
  if (!project.mix) return null;
  const mix = mixOf(project);
  const tracks = mixTrackKeys(project).map((key) => trackStrip(key, project));
  const isFlat = tracks.every((strip) => isStripFlat(strip) && mix.bus[strip.role] === 0);
  if (isFlat && mix.master === 0 && !mix.limit) return null;
  const compressed = tracks.some(({ comp }) => comp > 0);
  const late = compressed ? compressorDelay(rate) : 0;
  return {
    lead: mix.limit || tracks.some(isShaped) ? SETTLED : 0,
    ahead: mix.limit ? AHEAD : 0,
    late,
    ceiling: mix.limit ? ceilingOf(mix) : null,
  };
}

/** Mixes through the mixer. Each piece begins early, and what was only there to settle is dropped. */
export const mixed =
  (next: Mix): Mix =>
  async (rate, onProgress, from = 0, to, project = VX) => {
    const margins = await marginsOf(project, rate);
    if (!margins) return next(rate, onProgress, from, to, project);
    const { lead, ahead, late, ceiling } = margins;
    const end = to ?? vDuration(project);
    const begin = Math.max(0, Math.floor((from - lead) * GRID + 1e-6) / GRID);
    const stop = Math.ceil((end + ahead + late / rate) * GRID - 1e-6) / GRID;
    let sound: readonly Float32Array[] = await next(rate, onProgress, begin, stop, project);
    if (ceiling !== null)
      sound = await inBackground('limitPeaks', [sound, rate, ceiling, 1, 'between samples']);
    const start = Math.round((from - begin) * rate) + late;
    const length = Math.max(1, Math.ceil((end - from) * rate - 0.001));
    const [left, right] = sound.map((channel) => channel.subarray(start, start + length));
    return [left!, right!];
  };
