/** Music steps back while somebody speaks. */
import { clamp, dbToGain } from '../../../shell';
import { renderClipSound } from '../operations';
import { vDuration } from '../time';
import type { AudioPlanEntry, DuckActivity, SoundItem, VideoDocument } from '../types';
import { trackSwitch, VX } from '../vx';
import { planClips } from './plans';

const RATE = 50;
/** Speech holds the music down a little before it begins and after it ends, in frames. */
const LEAD = 8;
const TRAIL = 25;
const PART_SECONDS = 30;
/** Frames from full level to fully ducked, and back. */
const DOWN = 8;
const UP = 30;

function voices(project: VideoDocument): AudioPlanEntry[] {
  const spoken = project.audio.filter(
    (it) => it.voice && !project.tracks[trackSwitch('mute', 'audio', it.lane)],
  );
  return [
    ...planClips(project),
    ...spoken.map((it) => ({ it, start: it.start, dur: it.out - it.in, g: () => it.volume })),
  ];
}

/** The level of each 20 ms of a sound; every fourth sample tells enough. */
function levels(ch: readonly Float32Array[], sr: number): Float32Array {
  const size = Math.round(sr / RATE);
  const count = Math.ceil((ch[0]?.length ?? 0) / size);
  return Float32Array.from({ length: count }, (_, h) => {
    let sum = 0;
    let read = 0;
    for (const channel of ch) {
      const end = Math.min(channel.length, (h + 1) * size);
      for (let i = h * size; i < end; i += 4, read++) sum += channel[i]! * channel[i]!;
    }
    return Math.sqrt(sum / Math.max(1, read));
  });
}

export async function speechActivity(project: VideoDocument = VX): Promise<DuckActivity> {
  const level = new Float32Array(Math.ceil(vDuration(project) * RATE) + 2);
  for (const entry of voices(project)) {
    for (let from = 0; from < entry.dur; from += PART_SECONDS) {
      const to = Math.min(entry.dur, from + PART_SECONDS);
      const sound = await renderClipSound(entry.it, { from, to }, project);
      if (!sound) break;
      for (const [h, heard] of levels(sound.ch, sound.sr).entries()) {
        const t = from + h / RATE;
        const frame = Math.round((entry.start + t) * RATE);
        if (frame >= level.length) break;
        level[frame] = Math.max(level[frame]!, heard * entry.g(t));
      }
    }
  }
  return { rate: RATE, act: activeFrames(level) };
}

/** What stands out from the room's own noise is speech. */
export function activeFrames(level: Float32Array): Uint8Array {
  const heard = level.filter((value) => value > 1e-5).sort();
  const quantile = (part: number) => heard[Math.floor(heard.length * part)] ?? 0;
  const threshold = Math.max(
    dbToGain(-46),
    Math.min(quantile(0.15) * dbToGain(9), quantile(0.9) * dbToGain(-6)),
  );
  const act = new Uint8Array(level.length);
  for (const [frame, value] of level.entries()) {
    if (value > threshold) act.fill(1, Math.max(0, frame - LEAD), frame + TRAIL + 1);
  }
  return act;
}

export function duckingOf(
  activity: DuckActivity | null,
  { duckDb }: Pick<SoundItem, 'duckDb'>,
): ((t: number) => number) | null {
  if (!activity) return null;
  const { act, rate } = activity;
  const depth = duckDb || 12;
  let db = 0;
  const gains = Float32Array.from(act, (speaks) => {
    db = speaks ? Math.max(-depth, db - depth / DOWN) : Math.min(0, db + depth / UP);
    return dbToGain(db);
  });
  return (t) => gains[clamp(Math.floor(t * rate), 0, gains.length - 1)] ?? 1;
}
