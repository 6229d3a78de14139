/**
 * Every save gives the stored project a new version. By these a page knows whether it has seen what the store holds.
 * Clocks can't tell: they are set back.
 */

/** None for projects of older releases, and for one that was never stored. */
export type Version = string | null;

interface Stored {
  id: string;
  version: Version;
}

export interface Versions {
  /** Begins to hear what other tabs store. */
  listen(): void;
  /** Whether another tab has stored the open project since this one read or stored it. */
  isOvertaken(): boolean;
  /** The page now shows this version of the open project, or a project that no store has yet. */
  note(version: Version): void;
  begin(): string;
  end(id: string, version: string): void;
  /** What the store may hold when the page closes now. */
  inStore(): Version[];
}

/** Of the one project that is open in an editor. The channel is its own among all tabs. */
export function openVersions(channel: string, openId: () => string | null): Versions {
  /** What the store holds, and what is on its way there. */
  let stored: Version = null;
  let coming: Version = null;
  let overtaken = false;
  /** What other tabs stored last, of every project: this page may be reading one of them just now. */
  const heard = new Map<string, Version>();
  let otherTabs: BroadcastChannel | null = null;
  return {
    listen() {
      otherTabs = new BroadcastChannel(channel);
      otherTabs.onmessage = ({ data }: MessageEvent<Stored>) => {
        heard.set(data.id, data.version);
        if (data.id === openId() && data.version !== stored) overtaken = true;
      };
    },
    isOvertaken: () => overtaken,
    note(version) {
      stored = version;
      coming = null;
      const elsewhere = heard.get(openId() ?? '');
      overtaken = elsewhere !== undefined && elsewhere !== version;
    },
    begin: () => (coming = crypto.randomUUID()),
    end(id, version) {
      heard.delete(id);
      otherTabs?.postMessage({ id, version } satisfies Stored);
      if (id === openId()) stored = version;
    },
    inStore: () => [stored, coming],
  };
}
