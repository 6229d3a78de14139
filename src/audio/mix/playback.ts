/** Playing the mix through the shared output. */
import { stopOtherPlayers, waitMs, yieldToEventLoop } from '../../shell';
import { getAudioContext, masterOutput, sharedAudioContext } from '../dsp';
import { buildMixGraph, type MixGraph } from './graph';
import { drawMix, mixFrame, renderMixRows } from './operations';
import { type MixTrack, MX, mixLength, mixRate } from './state';

interface MixPlayback {
  /** The timeline sample that is heard first. */
  from: number;
  /** Where it stops by itself; never while recording. */
  end: number;
  graph: MixGraph;
  /** The microphone is recorded over it. */
  isRecording: boolean;
}

/** Between the press and the first sound. */
const LEAD = 0.05;
/** This much is always scheduled. It outlasts a page that is busy, and a hidden one, whose timers are held back. */
const AHEAD = 20;
const FEED_MS = 1000;
/** How fast sound follows a slider. */
const GLIDE = 0.02;

let playback: MixPlayback | null = null;
/** Ends the last recording, or waits for one that has been ended: its track may still be on its way into the mix. */
let finishRecording: () => Promise<void> = async () => {};

export function isMixPlaying(): boolean {
  return playback !== null;
}

export function isMixRecording(): boolean {
  return playback?.isRecording ?? false;
}

/** Where the playhead is, in samples; the cursor when nothing plays. */
export function mixPosition(): number {
  const context = sharedAudioContext();
  if (!playback || !context) return MX.cursor;
  const { graph, from, end } = playback;
  return Math.min(end, Math.max(from, from + (context.currentTime - graph.t0) * mixRate()));
}

/** Plays from a sample on, and gives the time of the context's clock at which that is heard. */
export function startMix(from: number, recording?: { lead: number; finish: () => Promise<void> }): number {
  silenceMix();
  const context = getAudioContext();
  const lead = recording?.lead ?? LEAD;
  const graph = buildMixGraph(context, masterOutput(), from, () => context.currentTime + lead);
  playback = {
    from,
    end: recording ? Number.POSITIVE_INFINITY : mixLength(),
    graph,
    isRecording: recording !== undefined,
  };
  if (recording) finishRecording = recording.finish;
  void feed(graph);
  renderMixRows();
  requestAnimationFrame(nextFrame);
  return graph.t0;
}

/** Keeps enough sound scheduled, a piece at a time, so that the page stays free. */
async function feed(graph: MixGraph): Promise<void> {
  const context = getAudioContext();
  while (playback?.graph === graph) {
    const fed = graph.feed(context.currentTime + AHEAD);
    await (fed ? yieldToEventLoop() : waitMs(FEED_MS));
    endWhenOver();
  }
}

/** Stops the sound only. */
export function silenceMix(): void {
  if (!playback) return;
  playback.graph.stop();
  playback = null;
  renderMixRows();
}

/** Stops playback and recording, and completes when what was recorded has its track. */
export async function stopMix(): Promise<void> {
  if (!isMixRecording()) silenceMix();
  await finishRecording();
}

/** At the end the cursor is back where playback started. */
function endWhenOver(): void {
  if (!playback || mixPosition() < playback.end) return;
  silenceMix();
  drawMix();
}

function nextFrame(): void {
  endWhenOver();
  if (!playback) return;
  mixFrame();
  requestAnimationFrame(nextFrame);
}

export function toggleMixPlay(): void {
  if (playback) {
    if (!isMixRecording()) MX.cursor = Math.round(mixPosition());
    void stopMix();
    drawMix();
    return;
  }
  const length = mixLength();
  if (length === 0) return;
  stopOtherPlayers('mix');
  if (MX.cursor >= length - 1) MX.cursor = 0;
  startMix(MX.cursor);
}

/** Lets a change be heard at once that the running graph can't follow. A recording ends with it. */
export function restartMix(): void {
  if (!playback) return;
  if (isMixRecording()) {
    void stopMix();
    return;
  }
  playFrom(mixPosition());
}

/** Moves the cursor; what plays goes on from there. */
export function playFrom(position: number): void {
  const playing = playback !== null && !isMixRecording();
  MX.cursor = Math.max(0, Math.round(position));
  if (playing) {
    silenceMix();
    if (MX.cursor < mixLength()) startMix(MX.cursor);
  }
  drawMix();
}

/** Lets the running sound follow the track's volume and stereo position. */
export function followSliders(track: MixTrack, gain: number): void {
  const context = sharedAudioContext();
  const nodes = playback?.graph.nodes.get(track.id);
  if (!context || !nodes) return;
  nodes.g.gain.setTargetAtTime(gain, context.currentTime, GLIDE);
  nodes.p.pan.setTargetAtTime(track.pan, context.currentTime, GLIDE);
}
