/** "Auto switch": to the camera that hears its speaker best, or by voices where all share one microphone. */
import { isCancel, showToast, withBusy, withProgress } from '../../../../shell';
import { itemStart, mediaOf, type TimelineClip, VX, vDuration, vPause } from '../../../core';
import { findSpeakers } from '../speakers/detect';
import { levelAt, levelsOfMedia } from './levels';
import type { MulticamSession } from './session';
import { applySwitches, mcBySpeaker } from './switches';

const SILENT_DB = -100;
/** Cameras that differ less than this on average, in decibels, hear the same. */
const LEAST_SPREAD = 3;
const QUIETEST_DB = -60;
const CLEARLY_DB = 3;
const STEPS = 10;

type LevelAt = (t: number) => number;

/** The level of each camera at a time of the project. */
async function cameraLevels({ gid, angles }: MulticamSession): Promise<LevelAt[]> {
  return withBusy(
    'Finding who talks on which camera',
    async ({ progress }, signal) => {
      const found: LevelAt[] = [];
      for (const [i, { mediaId, kind }] of angles.entries()) {
        const clips: readonly TimelineClip[] = kind === 'v1' ? VX.v1 : VX.ovl;
        const parts = clips
          .filter((one) => one.mc === gid && one.mediaId === mediaId)
          .map((clip) => ({ clip, start: itemStart(kind, clip as never) }))
          .sort((a, b) => a.start - b.start);
        const media = parts[0] && mediaOf(parts[0].clip);
        const tell = (fraction: number) => progress((i + fraction) / angles.length);
        const levels = media && (await levelsOfMedia(media, tell, signal));
        found.push((t) => {
          const part = parts.findLast(({ start }) => start <= t) ?? parts[0];
          return levels && part ? levelAt(levels, part.clip.in + t - part.start) : -120;
        });
      }
      return found;
    },
    { cancellable: true },
  );
}

/** How far the loudest camera is from the quietest, on average; 0 when they can't be compared. */
export function spreadOf(cameras: readonly LevelAt[], duration: number): number {
  const spreads: number[] = [];
  for (let t = 0; t < duration; t += 0.5) {
    const heard = cameras.map((level) => level(t)).filter((level) => level > SILENT_DB);
    if (heard.length > 1) spreads.push(Math.max(...heard) - Math.min(...heard));
  }
  return spreads.reduce((sum, spread) => sum + spread, 0) / (spreads.length || 1);
}

/** The camera that is clearly the loudest at each tenth of a second; -1 when nobody speaks. */
export function loudestCamera(cameras: readonly LevelAt[], duration: number): LevelAt {
  const count = Math.ceil(duration * STEPS) + 1;
  const smooth = cameras.map((level) => {
    let value = 0;
    return Float32Array.from({ length: count }, (_, i) => (value = 0.8 * value + 0.2 * level(i / STEPS)));
  });
  return (t) => {
    const at = Math.round(t * STEPS);
    let best = QUIETEST_DB;
    let pick = -1;
    for (const [i, levels] of smooth.entries()) {
      if (levels[at]! > best + CLEARLY_DB) {
        best = levels[at]!;
        pick = i;
      }
    }
    return pick;
  };
}

async function byVoices(): Promise<void> {
  showToast('All cameras share one microphone. Listening for different voices instead…');
  try {
    const turns = await withProgress('Listening for different voices', (dialog, signal) =>
      findSpeakers((fraction, text) => dialog.set(fraction, text), signal),
    );
    if (turns.length === 0) showToast('No speech was found.', 'warn');
    else mcBySpeaker(turns);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't analyse the speakers.", 'warn');
  }
}

export async function mcAuto(): Promise<void> {
  const { mc } = VX;
  if (!mc) return;
  vPause();
  try {
    const cameras = await cameraLevels(mc);
    const duration = vDuration();
    if (spreadOf(cameras, duration) < LEAST_SPREAD) {
      await byVoices();
      return;
    }
    showToast(`${applySwitches(loudestCamera(cameras, duration))} made. Play it back, then press Done.`);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't switch automatically.", 'warn');
  }
}
