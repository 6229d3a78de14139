/** What was edited unseen by somebody who then changed the same: the version history has it. */
import { type DesignDocument, designFileIds, IM } from '../../core';
import { keepVersion, versionThumb } from '../versions/versions';
import { documentOf } from './messages';
import type { LostWork } from './shared-copy';

/** Of several edits to the same fields only the last one counts. */
const LOST_MS = 2000;

const lost = new Map<string, { pid: string; doc: DesignDocument }>();
let lostTimer: ReturnType<typeof setTimeout> | undefined;

export function keepLost(): void {
  clearTimeout(lostTimer);
  for (const { pid, doc } of lost.values()) {
    void keepVersion(pid, doc, versionThumb(doc)).catch(() => {});
  }
  lost.clear();
}

export function noteLost(work: LostWork | null): void {
  if (!work || !IM.pid) return;
  const doc = documentOf(work.design);
  lost.set(work.fields, { pid: IM.pid, doc });
  // By the time that it is stored, nothing else may name its pictures any more.
  for (const id of designFileIds(doc)) IM.verIds.add(id);
  clearTimeout(lostTimer);
  lostTimer = setTimeout(keepLost, LOST_MS);
}
