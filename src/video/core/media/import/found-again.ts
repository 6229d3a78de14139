/** Files that couldn't be kept with a project, and are added again: their clips go on where they were. */

import { releasePlayers } from '../../preview/pool';
import { attach, attachedTo } from '../../project/attached';
import type { MediaRecord } from '../../types';
import { VX } from '../../vx';

/** Times are rounded. */
const ROUNDED = 0.1;

/** The lost one of that name, if the file is as long as its clips need: cameras give the same names again and again. */
function lostOne({ file, kind, duration }: MediaRecord): MediaRecord | undefined {
  return [...VX.media.values()].find(
    (lost) =>
      lost.missing &&
      lost.file.size === 0 &&
      lost.file.name.toLowerCase() === file.name.toLowerCase() &&
      lost.kind === kind &&
      lost.duration <= duration + ROUNDED,
  );
}

/** Gives lost files of the project back to their clips. Answers those, by their names there, and what is really new. */
export function giveBack(read: readonly MediaRecord[]): { back: string[]; fresh: MediaRecord[] } {
  const back: string[] = [];
  const fresh: MediaRecord[] = [];
  for (const media of read) {
    const lost = lostOne(media);
    if (!lost) {
      fresh.push(media);
      continue;
    }
    const { id, name } = lost;
    attach(media, { ...attachedTo(media), ...attachedTo(lost) });
    VX.media.set(id, Object.assign(media, { id, name }));
    releasePlayers(id);
    back.push(name);
  }
  return { back, fresh };
}
