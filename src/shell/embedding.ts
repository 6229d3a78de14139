/**
 * The program that may show the editor inside itself (a chat, say). It offers capabilities by name through one
 * object on the window; what needs the site's own server refuses there.
 */
import { HOST_OBJECT } from '../base';

interface Capabilities {
  use(name: string): unknown;
}

export interface HostDownloads {
  /** Fails with an error whose `code` says why. */
  save(file: { filename: string; data: Blob }): Promise<unknown>;
}

const host = (globalThis as unknown as Record<string, Partial<Capabilities> | undefined>)[HOST_OBJECT];

/** Whether the editor runs inside such a program. */
export const embeddedHost = typeof host?.use === 'function';

/** The desktop program, which asks where each file goes. Nobody tells the page what came of that. */
export const isDesktopProgram = () => 'velmoranDesktop' in globalThis;

let downloads: Promise<HostDownloads | null> | null = null;

/** The host's way to save files; none when it has none, or when there is no host. */
export function hostDownloads(): Promise<HostDownloads | null> {
  downloads ??= (async () =>
    (embeddedHost ? await host?.use?.('downloads') : null) as HostDownloads | null)().then(
    (given) => given ?? null,
    () => null,
  );
  return downloads;
}
