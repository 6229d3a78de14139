/** Recording the microphone over the mix. Recording again at the same place gives another take. */
import {
  askBeforeClosing,
  type Close,
  endStream,
  gainToDb,
  microphoneDelay,
  openMicrophone,
  showToast,
  stopOtherPlayers,
  yieldToEventLoop,
} from '../../shell';
import { type Channels, getAudioContext, heardAfter, resample } from '../dsp';
import { heardChange } from './commands';
import { toastWithUndo } from './history';
import { drawMix, mixReady, renderMixRows } from './operations';
import { silenceMix, startMix } from './playback';
import { type RecordedBlock, RecordedSound } from './recorded-sound';
import { findTrack, type MixTrack, MX, mixLength, mixRate, type TrackTake } from './state';
import { addTrack, tracksAdded, useTake, withTrim } from './tracks';

/** Time for everything to be scheduled before the first sample counts. */
const LEAD = 0.2;
const SHORTEST = 0.2;
/** A recording that starts this near to an earlier one is a take of it. */
const SAME_PLACE = 0.05;

interface MixRecorder {
  stream: MediaStream;
  src: MediaStreamAudioSourceNode;
  node: AudioWorkletNode;
  /** Keeps the processor running without letting the microphone be heard. */
  mute: GainNode;
  sound: RecordedSound;
  /** The timeline sample at which the recording starts, and when that one is heard. */
  from: number;
  t0: number;
  sr: number;
  stay: Close;
}

let mixRecorder: MixRecorder | null = null;
/** Completes when all that was recorded has its track, which takes a while after an hour. */
let finished: Promise<unknown> = Promise.resolve();
/** The microphone was asked for; leaving the view withdraws the wish. */
let starting: { wanted: boolean } | null = null;
let recWorkletContext: AudioContext | null = null;
let headphonesTold = false;

/** The microphone's highest level since it was last asked for, in dB. */
export function recordedDb(): number {
  return gainToDb(mixRecorder?.sound.takePeak() ?? 0);
}

export async function mxRecToggle(): Promise<void> {
  if (mixRecorder) return mxRecFinish();
  if (starting) return;
  const wish = { wanted: true };
  starting = wish;
  try {
    await record(wish);
  } finally {
    starting = null;
  }
}

/** Whoever leaves while the browser still asks for the microphone doesn't want it any more. */
export function withdrawRecording(): void {
  if (starting) starting.wanted = false;
}

async function loadProcessor(context: AudioContext): Promise<void> {
  if (recWorkletContext === context) return;
  await context.audioWorklet.addModule(new URL('./recorder.js', import.meta.url));
  recWorkletContext = context;
}

async function record(wish: { wanted: boolean }): Promise<void> {
  const stream = await openMicrophone({ needs: ['AudioWorkletNode'] });
  if (!stream) return;
  try {
    await mixReady();
    const context = getAudioContext();
    await loadProcessor(context);
    if (wish.wanted) begin(context, stream);
    else endStream(stream);
  } catch {
    endStream(stream);
    showToast('This browser cannot record here.', 'warn');
  }
}

function begin(context: AudioContext, stream: MediaStream): void {
  stopOtherPlayers('mix');
  const src = context.createMediaStreamSource(stream);
  const node = new AudioWorkletNode(context, 'wz-rec', { numberOfInputs: 1, numberOfOutputs: 1 });
  const mute = context.createGain();
  mute.gain.value = 0;
  src.connect(node).connect(mute).connect(context.destination);
  const sound = new RecordedSound();
  node.port.onmessage = ({ data }: MessageEvent<RecordedBlock>) => sound.add(data);

  const [microphone] = stream.getAudioTracks();
  const from = Math.min(Math.max(0, MX.cursor), mixLength());
  const overTracks = MX.tracks.length > 0;
  const t0 = startMix(from, { lead: LEAD, finish: mxRecFinish });
  mixRecorder = {
    stream,
    src,
    node,
    mute,
    sound,
    from,
    t0,
    sr: context.sampleRate,
    stay: askBeforeClosing(),
  };
  // Unplugged, or withdrawn in the browser: what there is so far is kept.
  microphone?.addEventListener('ended', () => void mxRecFinish());
  renderMixRows();
  if (overTracks && !headphonesTold) {
    headphonesTold = true;
    showToast('Recording. Wear headphones so the other tracks don’t end up in your recording.');
  }
}

/** Ends the recording, if one runs, and completes when its track is there; the microphone is let go at once. */
export async function mxRecFinish(): Promise<void> {
  const recorder = mixRecorder;
  if (!recorder) {
    await finished;
    return;
  }
  mixRecorder = null;
  const added = finish(recorder).finally(recorder.stay);
  finished = Promise.allSettled([finished, added]);
  await added;
}

async function finish(recorder: MixRecorder): Promise<void> {
  const { stream, src, node, mute, sound, from, sr } = recorder;
  // Whoever sings does so to what is heard.
  const first = Math.round((recorder.t0 + heardAfter() + microphoneDelay(stream)) * sr);
  endStream(stream);
  for (const part of [src, node, mute]) part.disconnect();
  silenceMix();
  MX.cursor = from;
  // The last blocks are still on their way from the audio thread.
  await yieldToEventLoop();
  // It would go on for as long as the page is open, and keep all that was recorded in memory.
  node.port.onmessage = null;
  node.port.postMessage('end');

  if (sound.lengthFrom(first) < SHORTEST * sr) {
    drawMix();
    showToast('The recording was too short.');
    return;
  }
  const rate = MX.sr || sr;
  await addRecorded(await resample(sound.from(first), sr, rate), rate, from);
}

/** A take of the track that was recorded at that place, or else a track of its own. */
export async function addRecorded(ch: Channels, rate: number, from: number): Promise<void> {
  const number = MX.tracks.filter((track) => track.name.startsWith('Recording')).length + 1;
  const isHere = (track: MixTrack) => track.rec && Math.abs(track.offset - from) <= SAME_PLACE * rate;
  const target = MX.tracks.find(isHere);
  if (target) addTake(target, ch, from, `Recording ${number}`);
  else await addRecording(ch, rate, from, `Recording ${number}`);
}

async function addRecording(ch: Channels, sr: number, from: number, name: string): Promise<void> {
  const wasEmpty = MX.tracks.length === 0;
  await addTrack(ch, sr, name, { offset: from, rec: true });
  tracksAdded(wasEmpty);
  toastWithUndo(`${name} added as a new track`);
}

/**
 * All takes of a track begin at the same place of the timeline, so that each stays in time with the mix whichever is
 * in use: one that began a little later starts with silence, one that began earlier loses that little.
 */
function lineUp(ch: Channels, late: number): TrackTake {
  const out = Math.max(0, (ch[0]?.length ?? 0) + late);
  if (late <= 0) return { ch: ch.map((channel) => channel.subarray(-late)), in: 0, out };
  const moved = ch.map((channel) => {
    const longer = new Float32Array(out);
    longer.set(channel, late);
    return longer;
  });
  return { ch: moved, in: late, out };
}

function addTake(target: MixTrack, ch: Channels, from: number, name: string): void {
  const before = target.take;
  const take = lineUp(ch, from - (target.offset - target.in));
  const takes = target.takes ?? [{ ch: target.ch, in: target.in, out: target.out }];
  target.takes = [...takes, take];
  useTake(target, takes.length);
  heardChange();
  showToast(`Take ${takes.length + 1} of “${target.name}”. Pick the best one in the track menu.`, '', {
    label: 'Make it a new track',
    fn: () => void splitTake(target, take, before, name),
  });
}

/** Makes a take a track of its own, and puts the one before it back. */
async function splitTake(target: MixTrack, { ch }: TrackTake, before: number, name: string): Promise<void> {
  const takes = withTrim(target);
  const split = takes.find((take) => take.ch === ch);
  const rest = takes.filter((take) => take !== split);
  if (!findTrack(target.id) || !split || rest.length === 0) return;
  const start = target.offset - target.in;
  target.takes = rest;
  useTake(target, Math.min(before, rest.length - 1), false);
  if (rest.length === 1) Object.assign(target, { takes: null, take: 0 });
  await addTrack(ch, mixRate(), name, {
    in: split.in,
    out: split.out,
    offset: start + split.in,
    rec: true,
  });
  heardChange();
}
