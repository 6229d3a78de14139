/**
 * Every save gives the stored project a new version. By these a page knows whether it has seen what the store holds.
 * Clocks can't tell: they are set back.
 */
import { VX } from '../vx';

/** None for projects of older releases, and for one that was never stored. */
export type Version = string | null;

/** Of the open project: what the store holds, and what is on its way there. */
const seen: { stored: Version; coming: Version } = { stored: null, coming: null };
let overtaken = false;
let otherTabs: BroadcastChannel | null = null;

interface Stored {
  pid: string;
  version: Version;
}

export function listenToOtherTabs(): void {
  otherTabs = new BroadcastChannel('velmoran-projects');
  otherTabs.onmessage = ({ data }: MessageEvent<Stored>) => {
    if (data.pid === VX.pid && data.version !== seen.stored) overtaken = true;
  };
}

/** Whether another tab has stored the open project since this one read or stored it. */
export function isOvertaken(): boolean {
  return overtaken;
}

/** The page now shows this version of the open project, or a project that no store has yet. */
export function noteVersion(version: Version): void {
  seen.stored = version;
  seen.coming = null;
  overtaken = false;
}

export function beginVersion(): string {
  return (seen.coming = crypto.randomUUID());
}

export function endVersion(pid: string, version: string): void {
  otherTabs?.postMessage({ pid, version } satisfies Stored);
  if (pid === VX.pid) seen.stored = version;
}

/** What the store may hold when the page closes now. */
export function versionsInStore(): Version[] {
  return [seen.stored, seen.coming];
}
