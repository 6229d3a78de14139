/** What was edited unseen by somebody who then changed the same: the version history has it. */
import type { Close } from '../../../shell';
import { type DesignDocument, holdDesign, IM } from '../../core';
import { keepVersion, versionThumb } from '../versions/versions';
import { documentOf } from './messages';
import type { LostWork } from './shared-copy';

/** Of several edits to the same fields only the last one counts. */
const LOST_MS = 2000;

const lost = new Map<string, { pid: string; doc: DesignDocument; letGo: Close }>();
let lostTimer: ReturnType<typeof setTimeout> | undefined;

export function keepLost(): void {
  clearTimeout(lostTimer);
  for (const { pid, doc, letGo } of lost.values()) {
    keepVersion(pid, doc, versionThumb(doc)).then(letGo, letGo);
  }
  lost.clear();
}

export function noteLost(work: LostWork | null): void {
  if (!work || !IM.pid) return;
  const doc = documentOf(work.design);
  lost.get(work.fields)?.letGo();
  // By the time that it is stored, nothing else may name its pictures any more.
  lost.set(work.fields, { pid: IM.pid, doc, letGo: holdDesign(doc) });
  clearTimeout(lostTimer);
  lostTimer = setTimeout(keepLost, LOST_MS);
}
