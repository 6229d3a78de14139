/**
 * The audio graph of the whole mix. Playback and mixdown both build it here, so that what is heard is what is
 * exported. Each clip is fed in pieces one after the other: a mix of an hour starts at once and needs no second copy
 * of its sound.
 */
import { dbToGain } from '../../shell';
import { gainNode, groupGain, type MixBuses, makeMixBuses, trackFxChain } from './buses';
import { clipCurve, shapeClip } from './clip-sound';
import { duckEnvelope, prepareVoice } from './ducking';
import { clipEnd, clipLength, type MixTrack, MX, mixLength, mixRate, trackAudible } from './state';

/** Whole seconds, since those are whole samples at every rate: so the pieces of a clip meet without a seam. */
const FIRST_PIECE = 2;
const PIECE = 10;
/** Samples that a piece holds past its end, for a context that has to read between two of them. */
const MARGIN = 2;

/** Stopping fades this quickly, in seconds, so that it never clicks. */
const STOP_FADE = 0.005;

const REVERB_SEND = 0.6;
const ECHO_SEND = 0.5;

export interface TrackNodes {
  /** The pieces that are playing or about to. */
  src: AudioBufferSourceNode[];
  /** Track volume and stereo position, which follow their sliders while it plays. */
  g: GainNode;
  p: StereoPannerNode;
}

export interface MixGraph {
  readonly nodes: ReadonlyMap<number, TrackNodes>;
  /** Schedules what is heard before that time of the context. False once everything is scheduled. */
  feed(until: number): boolean;
  stop(): void;
}

/** The voice track that auto-duck listens to just now. */
function voiceTrack(): MixTrack | undefined {
  return MX.tracks.find((track) => track.voice && trackAudible(track));
}

/** The last envelope, with what it was made from. */
let duckEnvCache: { from: string; sound: unknown; envelope: Float32Array } | null = null;

/** The gain of the other tracks for every 10 ms of the timeline; null when no voice track is heard. */
export function mxDuckEnv(): Float32Array | null {
  const voice = voiceTrack();
  if (!voice) return null;
  const mix = { voice, sr: mixRate(), length: mixLength(), depth: MX.duckDb };
  const from = [voice.in, voice.out, voice.offset, mix.sr, mix.length, mix.depth].join();
  if (duckEnvCache?.from !== from || duckEnvCache.sound !== voice.ch) {
    duckEnvCache = { from, sound: voice.ch, envelope: duckEnvelope(mix) };
  }
  return duckEnvCache.envelope;
}

/** Does the long part of the envelope's work ahead of time, without stopping the page. */
export async function prepareDucking(): Promise<void> {
  const voice = MX.duck ? voiceTrack() : undefined;
  if (voice) await prepareVoice(voice.ch, mixRate());
}

/** A context can only start a sound between two samples by blurring it: its time is moved to the next sample. */
export function wholeSampleTime(context: BaseAudioContext, seconds: number): number {
  return Math.ceil(seconds * context.sampleRate) / context.sampleRate;
}

/** Every track that is heard after the timeline sample `from`, which sounds at the context's `startTime`. */
export function buildMixGraph(
  context: BaseAudioContext,
  destination: AudioNode,
  from: number,
  startTime: number,
): MixGraph {
  const output = gainNode(context, 1);
  output.connect(destination);
  const buses = makeMixBuses(context, output);
  const duck = MX.duck ? mxDuckEnv() : null;
  const nodes = new Map<number, TrackNodes>();
  let feeds: ((until: number) => boolean)[] = [];
  for (const track of MX.tracks) {
    if (!trackAudible(track) || clipEnd(track) <= from) continue;
    const input = context.createGain();
    const volume = gainNode(context, dbToGain(track.gain));
    const panner = context.createStereoPanner();
    panner.pan.value = track.pan;
    trackFxChain(context, track, input).connect(volume).connect(panner).connect(buses.group(track.group));
    connectSends(context, track, panner, buses);
    const playing: TrackNodes = { src: [], g: volume, p: panner };
    nodes.set(track.id, playing);
    feeds.push(feedClip(context, track, duck, input, playing.src, from, startTime));
  }
  return {
    nodes,
    feed(until) {
      feeds = feeds.filter((feed) => feed(until));
      return feeds.length > 0;
    },
    stop() {
      feeds = [];
      output.gain.setTargetAtTime(0, context.currentTime, STOP_FADE);
      const silent = context.currentTime + 10 * STOP_FADE;
      for (const { src } of nodes.values()) for (const source of src) source.stop(silent);
      setTimeout(() => output.disconnect(), 20_000 * STOP_FADE);
    },
  };
}

/** What goes to the shared reverb and echo past the track's group, so that the group's volume counts here too. */
function connectSends(context: BaseAudioContext, track: MixTrack, from: AudioNode, buses: MixBuses): void {
  const group = groupGain(track.group);
  if (group === 0) return;
  const { rev = 0, dly = 0 } = track.fx ?? {};
  if (rev) from.connect(gainNode(context, rev * REVERB_SEND * group)).connect(buses.rev());
  if (dly) from.connect(gainNode(context, dly * ECHO_SEND * group)).connect(buses.dly());
}

/** Gives a function that schedules the clip's next pieces and tells whether any are left. */
function feedClip(
  context: BaseAudioContext,
  track: MixTrack,
  duck: Float32Array | null,
  input: AudioNode,
  sources: AudioBufferSourceNode[],
  from: number,
  startTime: number,
): (until: number) => boolean {
  const sr = mixRate();
  // A change of the track starts the playback anew: until then the clip stays what it was.
  const clip = { ...track };
  const length = clipLength(clip);
  const curve = clipCurve(clip, sr, duck);
  let next = Math.max(0, from - clip.offset);
  let piece = FIRST_PIECE;
  return (until) => {
    while (next < length) {
      const time = startTime + (clip.offset + next - from) / sr;
      if (time >= until) return true;
      const count = Math.min(piece * sr, length - next);
      const held = Math.min(count + MARGIN, length - next);
      const buffer = context.createBuffer(clip.ch.length, held, sr);
      clip.ch.forEach((channel, index) => {
        shapeClip(channel, { in: clip.in, start: next, count: held }, curve, buffer.getChannelData(index));
      });
      const source = context.createBufferSource();
      source.buffer = buffer;
      source.connect(input);
      source.onended = () => {
        source.disconnect();
        sources.splice(sources.indexOf(source), 1);
      };
      // A piece that comes too late, after the page was held up, joins in where the others are.
      const late = Math.max(0, context.currentTime - time);
      source.start(time + late, late, Math.max(0, count / sr - late));
      sources.push(source);
      next += count;
      piece = PIECE;
    }
    return false;
  };
}
