/** What the program needs of the runtime that shows its windows. */
import type { Handle } from './answers';
import type { Channels } from './channels';
import type { CookieStore } from './cookies';
import type { MenuPart } from './menu';

/** A question over the main window; answers with the number of the pressed button, the last one when closed. */
export interface Question {
  title: string;
  message: string;
  detail?: string;
  buttons: readonly string[];
}

export interface CaptureSource {
  id: string;
  name: string;
}

export interface Updater {
  /** False while the program runs from its source: nothing to renew then. */
  readonly installed: boolean;
  /** Looks for a newer version and fetches it; false when there is none. */
  check(): Promise<boolean>;
  /** Called with the version once an update lies ready. */
  onReady(told: (version: string) => void): void;
  restart(): void;
}

export interface Platform {
  readonly os: NodeJS.Platform;
  readonly version: string;
  /** The user's folder for this program's data. */
  readonly dataFolder: string;
  readonly cookies: CookieStore;
  readonly updater: Updater;

  /** False when the program runs already: that one gets this start's arguments. */
  takeInstanceLock(onSecondStart: (args: readonly string[]) => void): Promise<boolean>;
  registerScheme(scheme: string): void;
  /** Starts the runtime; from then on every request of its windows for the site goes through `handle`. */
  start(handle: Handle, channels: Channels, menu: readonly MenuPart[]): Promise<void>;
  /** Sends a request to the network, past `handle`. */
  fetch(address: string, init: RequestInit): Promise<Response>;
  /** Makes the main window, under the rules of `rules.ts`, and loads the address in it. */
  openWindow(address: string): Promise<void>;
  load(address: string): void;
  bringForward(): void;
  /** Opens an address in the default browser; it is passed on as one argument, never through a shell. */
  openExternal(address: string): void;
  ask(question: Question): Promise<number>;
  quit(): void;
}
