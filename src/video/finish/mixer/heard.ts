/** Loudness while the project plays: of the last moments, and of all that was heard since the last jump. */
import { biquadNode, blocksOfSteps, lufsOfBlocks } from '../../../audio/dsp';
import { gainToDb } from '../../../shell';
import { liveMixer } from './live';

const MOMENT_STEPS = 4;
const SHORT_STEPS = 30;

/** Sums up what is heard, in tenths of a second. */
export class HeardLoudness {
  private readonly steps: number[] = [];
  private energy = 0;
  private samples = 0;

  constructor(private readonly rate: number) {}

  /** The weighted energy of both channels over so many samples. Answers whether there is something new to read. */
  add(energy: number, samples: number): boolean {
    this.energy += energy;
    this.samples += samples;
    if (this.samples < this.rate / 10) return false;
    this.steps.push(this.energy / this.samples);
    this.energy = this.samples = 0;
    return true;
  }

  private lastOf(count: number): number {
    const last = this.steps.slice(-count);
    return lufsOfBlocks([last.reduce((sum, energy) => sum + energy, 0) / last.length]);
  }

  /** The last 0.4 s, the last 3 s, and everything without its pauses, in LUFS. */
  read(): { momentary: number; shortTerm: number; integrated: number } {
    return {
      momentary: this.lastOf(MOMENT_STEPS),
      shortTerm: this.lastOf(SHORT_STEPS),
      integrated: lufsOfBlocks(blocksOfSteps(this.steps)),
    };
  }
}

// ---------------------------------------------------------------- What is read from the playing mixer

type Taps = readonly [left: AnalyserNode, right: AnalyserNode];
const taps = new WeakMap<AudioNode, Taps>();

/** Both channels behind a node. They cost little, and stay as long as the node. */
function tapsOf(node: AudioNode, fftSize: number): Taps {
  let both = taps.get(node);
  if (!both) {
    const { context } = node;
    const splitter = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
    const tap = (channel: number) => {
      const analyser = new AnalyserNode(context, { fftSize });
      splitter.connect(analyser, channel);
      return analyser;
    };
    node.connect(splitter);
    both = [tap(0), tap(1)];
    taps.set(node, both);
  }
  return both;
}

const PEAK_SAMPLES = 2048;
const samples = new Float32Array(8192);

function peakAt(analyser: AnalyserNode): number {
  const part = samples.subarray(0, analyser.fftSize);
  analyser.getFloatTimeDomainData(part);
  let peak = 0;
  for (const sample of part) peak = Math.max(peak, Math.abs(sample));
  return peak;
}

/** How high left and right went in the last moment behind a node. */
export function peaksBehind(node: AudioNode | undefined): [left: number, right: number] {
  if (!node) return [0, 0];
  const [left, right] = tapsOf(node, PEAK_SAMPLES);
  return [peakAt(left), peakAt(right)];
}

/** The sound as loud as it seems to people: the same weighting that files are measured with. */
let weighted: { output: AudioNode; ear: AudioNode } | null = null;

function earBehind(output: AudioNode): AudioNode {
  if (weighted?.output !== output) {
    const shelf = biquadNode(output.context, 'highshelf', 1500, { gain: 4 });
    // This kind of filter takes its Q in decibels.
    const lowCut = biquadNode(output.context, 'highpass', 38, { Q: gainToDb(0.5) });
    output.connect(shelf).connect(lowCut);
    weighted = { output, ear: lowCut };
  }
  return weighted.ear;
}

let heard: HeardLoudness | null = null;
/** The audio clock up to which sound was counted. */
let counted = 0;

/** After a jump in the project, the readings begin anew. */
export function forgetHeard(): void {
  heard = null;
}

/** Counts what was heard since the last call, each sample once; answers new readings about ten times a second. */
export function listenOn(): ReturnType<HeardLoudness['read']> | null {
  const output = liveMixer()?.output;
  if (!output) return null;
  const both = tapsOf(earBehind(output), samples.length);
  const { currentTime, sampleRate } = output.context;
  const fresh = Math.min(samples.length, Math.round((currentTime - counted) * sampleRate));
  counted = currentTime;
  let energy = 0;
  for (const tap of both) {
    tap.getFloatTimeDomainData(samples);
    for (let i = samples.length - fresh; i < samples.length; i++) energy += samples[i]! ** 2;
  }
  heard ??= new HeardLoudness(sampleRate);
  return heard.add(energy, fresh) ? heard.read() : null;
}
