/**
 * The audio graph of the whole mix. Playback and mixdown both build it here, so that what is heard is what is
 * exported.
 */
import { dbToGain } from '../../shell';
import type { Channels } from '../dsp';
import { gainNode, groupGain, isTrackHeard, type MixBuses, makeMixBuses, trackFxChain } from './buses';
import { ClipFeed } from './clip-feed';
import { duckEnvelope, prepareVoice } from './ducking';
import { clipEnd, type MixTrack, MX, mixLength, mixRate, trackAudible } from './state';

/** What is heard so soon is scheduled before anything else is worked out, in seconds. */
const AT_ONCE = 1;

/** Stopping fades this quickly, so that it never clicks, and is over after that time. In seconds. */
const FADE = 0.005;
const FADED = 0.05;

const REVERB_SEND = 0.6;
const ECHO_SEND = 0.5;

export interface TrackNodes {
  src: ClipFeed;
  /** Track volume and stereo position, which follow their sliders while it plays. */
  g: GainNode;
  p: StereoPannerNode;
}

export interface MixGraph {
  /** When its first sample is heard. */
  readonly t0: number;
  readonly nodes: ReadonlyMap<number, TrackNodes>;
  /** Schedules the next piece of sound if it is heard before that time of the context; tells whether it was. */
  feed(until: number): boolean;
  stop(): void;
}

/** The voice track that auto-duck listens to just now. */
function voiceTrack(): MixTrack | undefined {
  return MX.tracks.find((track) => track.voice && isTrackHeard(track));
}

/** The last envelope, with what it was made from. It outlives the mix, whose sound must not. */
let duckEnvCache: { from: string; sound: WeakRef<Channels>; envelope: Float32Array } | null = null;

/** The gain of the other tracks for every 10 ms of the timeline; null when no voice track is heard. */
export function mxDuckEnv(): Float32Array | null {
  const voice = voiceTrack();
  if (!voice) return null;
  const mix = { voice, sr: mixRate(), length: mixLength(), depth: MX.duckDb };
  const from = [voice.in, voice.out, voice.offset, mix.sr, mix.length, mix.depth].join();
  if (duckEnvCache?.from !== from || duckEnvCache.sound.deref() !== voice.ch) {
    duckEnvCache = { from, sound: new WeakRef(voice.ch), envelope: duckEnvelope(mix) };
  }
  return duckEnvCache.envelope;
}

/** Does the long part of the envelope's work ahead of time, without stopping the page. */
export async function prepareDucking(): Promise<void> {
  const voice = MX.duck ? voiceTrack() : undefined;
  if (voice) await prepareVoice(voice.ch, mixRate());
}

/** What a graph is made from: copies, so that a mix that takes long stays the one that was asked for. */
export interface HeardMix {
  tracks: readonly MixTrack[];
  duck: Float32Array | null;
}

export function heardMix(): HeardMix {
  return {
    tracks: MX.tracks.filter(trackAudible).map((track) => ({ ...track })),
    duck: MX.duck ? mxDuckEnv() : null,
  };
}

/**
 * Every track that is heard after the timeline sample `from`, which sounds at the context's `startTime`. Given as a
 * function, that is asked for when everything stands ready, so that a large mix doesn't miss its own beginning.
 */
export function buildMixGraph(
  context: BaseAudioContext,
  destination: AudioNode,
  from: number,
  startTime: number | (() => number),
  { tracks, duck }: HeardMix = heardMix(),
): MixGraph {
  const output = gainNode(context, 1);
  output.connect(destination);
  const buses = makeMixBuses(context, output);
  const nodes = new Map<number, TrackNodes>();
  for (const track of tracks) {
    if (clipEnd(track) <= from) continue;
    const input = context.createGain();
    const volume = gainNode(context, dbToGain(track.gain));
    const panner = context.createStereoPanner();
    panner.pan.value = track.pan;
    trackFxChain(context, track, input).connect(volume).connect(panner).connect(buses.group(track.group));
    connectSends(context, track, panner, buses);
    nodes.set(track.id, { src: new ClipFeed(input, track, duck, from), g: volume, p: panner });
  }
  const feeds = [...nodes.values()].map(({ src }) => src);
  for (const feed of feeds) feed.prepare();
  const t0 = typeof startTime === 'number' ? startTime : startTime();
  for (const feed of feeds) if (feed.due(t0) < t0 + AT_ONCE) feed.feed(t0);
  return {
    t0,
    nodes,
    feed(until) {
      const due = (feed: ClipFeed) => feed.due(t0);
      const next = feeds.reduce((first, feed) => (due(feed) < due(first) ? feed : first), feeds[0]);
      if (!next || due(next) >= until) return false;
      next.feed(t0);
      return true;
    },
    stop() {
      const now = context.currentTime;
      output.gain.setTargetAtTime(0, now, FADE);
      for (const { sources } of feeds) for (const source of sources) source.stop(now + FADED);
      setTimeout(() => output.disconnect(), 2000 * FADED);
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
