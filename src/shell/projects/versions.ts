/**
 * Every save gives the stored project a new version. By these a page knows whether it has seen what the store holds.
 * Clocks can't tell: they are set back.
 */
import { listen } from '../../base';

/** None for projects of older releases, and for one that was never stored. */
export type Version = string | null;

/** One save, as the other tabs hear of it. */
export interface Stored {
  id: string;
  version: string;
  /** What its writer had seen of the project before. */
  after: Version;
}

/** All editors of one kind of project hear each other there. */
export const versionsChannel = (prefix: string) => `velmoran-${prefix}`;

/** Tells every editor about a save that none of them has made, this page's own among them. */
export function announce(channel: string, save: Stored): void {
  const editors = new BroadcastChannel(channel);
  editors.postMessage(save);
  editors.close();
}

export interface Versions {
  /** Begins to hear what other tabs store. */
  listen(): void;
  /** Whether another tab has stored the open project since this one read or stored it. */
  isOvertaken(): boolean;
  /** The store is read from now on: what others stored before is in it. */
  reading(id: string): void;
  /** The page now shows this version of the open project, or a project that no store has yet. */
  note(version: Version): void;
  /**
   * A save of the open project begins, and is through. By then another project may be open. Without news it stays the same
   * version, and no other tab has to follow.
   */
  begin(id: string, isNews: boolean): Stored;
  end(save: Stored): void;
  /** After all, the store holds what this page has written last. */
  win(): void;
  /** What the store may hold when the page closes now. */
  inStore(): Version[];
}

export interface VersionNews {
  /** Another tab has gone on with the open project. */
  newer(): void;
  /** It has done so without having seen what this one stored: one of them has written over the other's. */
  clash(): void;
}

/** Of the one project that is open in an editor. The channel is its own among all tabs. */
export function openVersions(channel: string, openId: () => string | null, news: VersionNews): Versions {
  /** What the store holds, and what is on its way there. */
  let stored: Version = null;
  let coming: Version = null;
  let overtaken = false;
  /** What this page has stored or read, and what others have made of that. */
  let line = new Set<Version>();
  /** What other tabs stored last, of every project: this page may be reading one of them just now. */
  const heard = new Map<string, Version>();
  let otherTabs: BroadcastChannel | null = null;
  /** The last save that began, until it is through. */
  let untold: Stored | null = null;
  return {
    listen() {
      otherTabs = new BroadcastChannel(channel);
      otherTabs.onmessage = ({ data: { id, version, after } }: MessageEvent<Stored>) => {
        heard.set(id, version);
        if (id !== openId() || version === stored) return;
        overtaken = true;
        const isClash = !line.has(after);
        line.add(version);
        if (isClash) news.clash();
        else news.newer();
      };
      // The store goes on with it when the page has gone, and nobody else could tell.
      listen(window, 'pagehide', () => {
        if (untold) otherTabs?.postMessage(untold);
      });
    },
    isOvertaken: () => overtaken,
    reading: (id) => void heard.delete(id),
    note(version) {
      stored = version;
      coming = null;
      const elsewhere = heard.get(openId() ?? '');
      overtaken = elsewhere !== undefined && elsewhere !== version;
      line = new Set([version, ...(overtaken ? [elsewhere ?? null] : [])]);
    },
    begin(id, isNews) {
      const version = (!isNews && stored) || crypto.randomUUID();
      coming = version;
      untold = { id, version, after: stored };
      return untold;
    },
    end(save) {
      const { id, version } = save;
      if (untold === save) untold = null;
      heard.delete(id);
      otherTabs?.postMessage(save);
      if (id !== openId()) return;
      stored = version;
      line = new Set([version]);
    },
    win() {
      heard.delete(openId() ?? '');
      overtaken = false;
      line = new Set([stored]);
    },
    inStore: () => [stored, coming],
  };
}
