/** What tracks share in a mix: the three groups, one reverb and one echo. */
import { dbToGain, operation } from '../../shell';
import { type GroupNumber, type MixTrack, MX, type TrackFx, trackAudible } from './state';

/** The tempo of the open song in beats per minute, 0 for none; the song tools extend it. */
export const songTempo = operation('songTempo', (): number => 0);

const REVERB_SECONDS = 2.2;
const USUAL_TEMPO = 120;
const MAX_ECHO_SECONDS = 1.5;

/** Three quarters of a beat. */
export function echoSeconds(): number {
  return Math.min(MAX_ECHO_SECONDS, (0.75 * 60) / (songTempo() || USUAL_TEMPO));
}

export interface MixBuses {
  /** The node that everything ends in. */
  readonly dest: AudioNode;
  /** The inputs, each made on first use. */
  rev(): AudioNode;
  dly(): AudioNode;
  /** `dest` itself for a track without a group. */
  group(number: number): AudioNode;
}

export function isGroup(number: number): number is GroupNumber {
  return number in MX.groups;
}

/** How loud a track's group lets it be, also on its way to the reverb and the echo. */
export function groupGain(number: number): number {
  if (!isGroup(number)) return 1;
  const { gain, mute } = MX.groups[number];
  return mute ? 0 : dbToGain(gain);
}

export const isTrackHeard = (track: MixTrack) => trackAudible(track) && groupGain(track.group) > 0;

export function makeMixBuses(context: BaseAudioContext, dest: AudioNode): MixBuses {
  const groups = new Map<number, AudioNode>();
  let reverb: AudioNode | null = null;
  let echo: AudioNode | null = null;
  return {
    dest,
    rev() {
      reverb ??= makeReverb(context, dest);
      return reverb;
    },
    dly() {
      echo ??= makeEcho(context, dest);
      return echo;
    },
    group(number) {
      if (!isGroup(number)) return dest;
      let bus = groups.get(number);
      if (!bus) {
        bus = gainNode(context, groupGain(number));
        bus.connect(dest);
        groups.set(number, bus);
      }
      return bus;
    },
  };
}

export function gainNode(context: BaseAudioContext, gain: number): GainNode {
  const node = context.createGain();
  node.gain.value = gain;
  return node;
}

function makeReverb(context: BaseAudioContext, dest: AudioNode): AudioNode {
  const convolver = context.createConvolver();
  convolver.buffer = makeReverbImpulse(context);
  convolver.connect(gainNode(context, 0.9)).connect(dest);
  return convolver;
}

function makeEcho(context: BaseAudioContext, dest: AudioNode): AudioNode {
  const delay = context.createDelay(2);
  delay.delayTime.value = echoSeconds();
  const tone = filter(context, 'lowpass', 4500);
  const feedback = gainNode(context, 0.35);
  delay.connect(tone).connect(feedback).connect(delay);
  tone.connect(dest);
  return delay;
}

/** Kept by rate and length, so that the room that is heard is the room that is exported. */
const rooms = new Map<string, readonly Float32Array<ArrayBuffer>[]>();

export function makeReverbImpulse(context: BaseAudioContext, seconds = REVERB_SECONDS): AudioBuffer {
  const rate = context.sampleRate;
  const key = `${rate} ${seconds}`;
  let room = rooms.get(key);
  if (!room) {
    room = [roomNoise(rate, seconds), roomNoise(rate, seconds)];
    rooms.set(key, room);
  }
  const buffer = context.createBuffer(2, room[0]!.length, rate);
  room.forEach((channel, index) => {
    buffer.copyToChannel(channel, index);
  });
  return buffer;
}

/** Soft noise that swells for 12 ms and then dies away. */
function roomNoise(rate: number, seconds: number): Float32Array<ArrayBuffer> {
  const length = Math.round(rate * seconds);
  const attack = 0.012 * rate;
  const noise = new Float32Array(length);
  let value = 0;
  for (let i = 0; i < length; i++) {
    value += 0.35 * (Math.random() * 2 - 1 - value);
    noise[i] = value * (1 - i / length) ** 2.6 * Math.min(1, i / attack);
  }
  return noise;
}

function filter(
  context: BaseAudioContext,
  type: BiquadFilterType,
  frequency: number,
  { gain = 0, q = 1 }: { gain?: number; q?: number } = {},
): BiquadFilterNode {
  const node = context.createBiquadFilter();
  node.type = type;
  node.frequency.value = frequency;
  node.gain.value = gain;
  node.Q.value = q;
  return node;
}

/** Leads a track's sound through its own effects; gives the last node, which is the input when there are none. */
export function trackFxChain(
  context: BaseAudioContext,
  track: { readonly fx: TrackFx | null },
  input: AudioNode,
): AudioNode {
  const { hp, lo, mid, hi, comp } = track.fx ?? {};
  let last = input;
  if (hp) last = last.connect(filter(context, 'highpass', 80, { q: 0.7 }));
  if (lo) last = last.connect(filter(context, 'lowshelf', 180, { gain: lo }));
  if (mid) last = last.connect(filter(context, 'peaking', 1100, { gain: mid, q: 0.8 }));
  if (hi) last = last.connect(filter(context, 'highshelf', 6500, { gain: hi }));
  if (comp) {
    const compressor = context.createDynamicsCompressor();
    compressor.threshold.value = -8 - 30 * comp;
    compressor.ratio.value = 1.5 + 6 * comp;
    compressor.knee.value = 8;
    compressor.attack.value = 0.006;
    compressor.release.value = 0.16;
    // It begins anew when the number of its channels changes.
    compressor.channelCountMode = 'explicit';
    last = last.connect(compressor).connect(gainNode(context, dbToGain(10 * comp)));
  }
  return last;
}
