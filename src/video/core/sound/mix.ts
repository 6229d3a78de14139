/** The project's sound as it is written into a file. */
import { resample } from '../../../audio/dsp';
import { mapAtOnce } from '../../../shell';
import { mixGroup, scheduleSound } from '../operations';
import { vDuration } from '../time';
import type { AudioPlanEntry, DuckActivity, SoundItem, VideoDocument } from '../types';
import { VX } from '../vx';
import { duckEnvelope, duckGain } from './duck';
import { audioPlan, clipAudioPlan } from './plans';
import { renderClipSound } from './render-clip';

/** Parts begin on a 25th of a second, which is a whole sample at every rate from 8 kHz up, so that they join exactly. */
const GRID = 25;
/** What resampling looks at on both sides of a sample. */
const MARGIN = 0.05;
/** Sounds of a group that are read side by side: each waits for other threads most of the time. */
const AT_ONCE = 4;

/** Speech is looked for once in a project, however many parts are mixed. */
const activities = new WeakMap<VideoDocument, { key: string; activity: Promise<DuckActivity> }>();

function activityOf(project: VideoDocument): Promise<DuckActivity> {
  // A title behind the last clip makes the video longer, and its music has to come back under it.
  const key = JSON.stringify([vDuration(project), project.v1, project.ovl, project.audio, project.tracks]);
  const known = activities.get(project);
  if (known?.key === key) return known.activity;
  const activity = duckEnvelope(project);
  activities.set(project, { key, activity });
  activity.catch(() => activities.delete(project));
  return activity;
}

export async function mixProject(
  rate: number,
  onProgress: (fraction: number) => void = () => {},
  from = 0,
  to?: number,
  project: VideoDocument = VX,
): Promise<[Float32Array, Float32Array]> {
  const duration = vDuration(project);
  const end = to ?? duration;
  // Times are rounded, and a sample too many would be heard where the next part begins.
  const length = Math.max(1, Math.ceil((end - from) * rate - 0.001));
  const groups = new Map<string, AudioPlanEntry[]>();
  for (const entry of [...clipAudioPlan(project), ...audioPlan(duration, project)]) {
    if (entry.start >= end || entry.start + entry.dur <= from) continue;
    const group = mixGroup(entry.it, project);
    if (group !== null) groups.set(group, [...(groups.get(group) ?? []), entry]);
  }
  const entries = [...groups.values()].flat();
  const activity = entries.some(({ it }) => 'duck' in it && it.duck) ? await activityOf(project) : null;

  let done = 0;
  const read = async (entry: AudioPlanEntry) => {
    const sound = await partAt(rate, entry, from, end, project);
    onProgress(++done / entries.length);
    return sound;
  };
  const render = async (group: readonly AudioPlanEntry[]) => {
    const context = new OfflineAudioContext(2, length, rate);
    const sounds = await mapAtOnce(group, AT_ONCE, read);
    for (const [i, entry] of group.entries()) {
      const sound = sounds[i];
      const duck =
        activity && 'duck' in entry.it && entry.it.duck ? duckGain(activity, entry.it as SoundItem) : null;
      if (sound) scheduleSound(context, context.destination, sound, entry, from, end, duck, 0, project);
    }
    return context.startRendering();
  };
  const rendered = [...groups.values()].map(render);
  // Somebody waits for each only when its turn has come.
  for (const sound of rendered) sound.catch(() => {});
  return sumOf(rendered, length);
}

/** Adds one after the other, always in the same order, while those that follow are still being computed. */
async function sumOf(
  [first, ...more]: readonly Promise<AudioBuffer>[],
  length: number,
): Promise<[Float32Array, Float32Array]> {
  const start = await first;
  const total = [0, 1].map((channel) => start?.getChannelData(channel) ?? new Float32Array(length));
  for (const other of more) {
    const sound = await other;
    for (const [channel, sum] of total.entries()) {
      const added = sound.getChannelData(channel);
      for (let i = 0; i < length; i++) sum[i] = sum[i]! + added[i]!;
    }
  }
  return total as [Float32Array, Float32Array];
}

/** The stretch of an item's sound that falls between these times, at the mix's rate. */
async function partAt(rate: number, entry: AudioPlanEntry, from: number, to: number, project: VideoDocument) {
  const begin = Math.max(0, Math.floor((from - entry.start - MARGIN) * GRID) / GRID);
  const sound = await renderClipSound(entry.it, { from: begin, to: to - entry.start + MARGIN }, project);
  if (!sound) return null;
  return { ch: await resample(sound.ch, sound.sr, rate), sr: rate, from: sound.from };
}
