/**
 * The video projects of the self-test. A test that nobody waits for any more may come back when the user's own video is
 * open again: so whoever is about to change something asks for the project here, each time.
 */

import { arrive } from '../../shell';
import { nextItemId, normItem, type VideoProject, VX, vNewProject } from '../../video/core';

let own: string | null = null;

/** Begins a project in the video editor. What is open there is kept first, or stays. */
export async function beginVideo(name: string, signal: AbortSignal): Promise<void> {
  await arrive('video');
  signal.throwIfAborted();
  own = null;
  const isOpen = await vNewProject(name);
  signal.throwIfAborted();
  if (!isOpen) throw new Error('the open video could not be kept, so it stays');
  if (VX.pid === null || VX.pname !== name) throw new Error('no new video could be started');
  own = VX.pid;
}

export function ownVideo(signal: AbortSignal): VideoProject {
  signal.throwIfAborted();
  if (own === null || VX.pid !== own) throw new Error("the self-test's own video is not open");
  return VX;
}

export function testTitle(text: string, seconds: number) {
  return normItem({ id: nextItemId(), text, start: 0, dur: seconds, lane: 0 }, 'text');
}
