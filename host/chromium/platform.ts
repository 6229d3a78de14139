/** The program on a browser that is installed already, driven from Node. */
import { type ChildProcess, spawn } from 'node:child_process';
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Handle } from '../answers';
import type { Channels } from '../channels';
import { type CookieStore, cookieHeader } from '../cookies';
import type { MenuPart, Role } from '../menu';
import type { Platform, Question, Updater } from '../platform';
import { ORIGIN } from '../settings';
import type { RemoteControl } from './cdp';
import { type Door, openDoor } from './door';
import { takeInstanceLock } from './instance';
import { launchBrowser } from './launch';
import { drawMenu } from './page-script';
import { registerScheme } from './scheme';
import { Windows } from './windows';

/** The browser's own names for what the program grants its pages; all else is refused. */
const GRANTS = [
  'audioCapture',
  'videoCapture',
  'clipboardReadWrite',
  'clipboardSanitizedWrite',
  'notifications',
  'windowManagement',
  'displayCapture',
  'midi',
  'midiSysex',
  'speakerSelection',
];

/**
 * From the cookie store's words to those of the browser's protocol.
 */
const SAME_SITE = { lax: 'Lax', strict: 'Strict', no_restriction: 'None' } as const;

/**
 * On Linux without XDG_DATA_HOME this gives ".local/share/velmoran" in the home folder. The
 * instance lock and the browser's profile both hang on this path, so a change to it starts a fresh
 * profile.
 */
function dataFolder(): string {
  const base =
    process.platform === 'win32'
      ? (process.env['APPDATA'] ?? join(homedir(), 'AppData/Roaming'))
      : process.platform === 'darwin'
        ? join(homedir(), 'Library/Application Support')
        : (process.env['XDG_DATA_HOME'] ?? join(homedir(), '.local/share'));
  return join(base, 'velmoran');
}

/** A program that runs from its source has no newer version to fetch. */
const noUpdates: Updater = {
  installed: false,
  check: () => Promise.resolve(false),
  onReady: () => {},
  restart: () => {},
};

/**
 * The four private fields stay null until `start` fills them. Before that, `send` and `page`
 * reject instead of throwing, so callers that drop errors with `catch` work at any time.
 */
export class ChromiumPlatform implements Platform {
  readonly os = process.platform;
  readonly dataFolder = dataFolder();
  readonly updater = noUpdates;
  private control: RemoteControl | null = null;
  private windows: Windows | null = null;
  private door: Door | null = null;
  private browser: ChildProcess | null = null;

  /** @param command How this program is started, for links that open it. */
  constructor(
    readonly version: string,
    private readonly command: readonly string[],
    private readonly args: readonly string[],
  ) {}

  readonly cookies: CookieStore = {
    all: async () => {
      const { cookies } = await this.send('Storage.getCookies');
      // The domain must equal the site's host exactly. The door's own cookie is left out, since
      // this list also makes the cookie header for sockets that go on to the live site.
      const own = new URL(ORIGIN).hostname;
      return (cookies as { name: string; value: string; domain: string }[]).filter(
        ({ domain, name }) => domain === own && name !== this.door?.cookie.name,
      );
    },
    set: async ({ sameSite, ...cookie }) => {
      const kept = { ...cookie, url: ORIGIN, secure: true, sameSite: SAME_SITE[sameSite] };
      await this.send('Storage.setCookies', { cookies: [kept] });
    },
    remove: async (name) => {
      // The protocol call sets cookies, so removal is a cookie of the same name that ran out one
      // second after the start of 1970.
      await this.send('Storage.setCookies', {
        cookies: [{ name, value: '', url: ORIGIN, secure: true, expires: 1 }],
      });
    },
  };

  takeInstanceLock(onSecondStart: (args: readonly string[]) => void): Promise<boolean> {
    // This calls the imported function of the same name, not the method itself.
    return takeInstanceLock(this.dataFolder, this.args, onSecondStart);
  }

  registerScheme(scheme: string): void {
    registerScheme(scheme, this.command);
  }

  /**
   * The order matters: the browser needs the door's port and fingerprint to start, and `Windows`
   * needs the browser's control. The door's cookie is set before this completes, so a page opened
   * afterwards can pass the door.
   */
  async start(handle: Handle, channels: Channels, menu: readonly MenuPart[]): Promise<void> {
    // The cookies are read anew whenever the door asks for them. That works although `control` is
    // still null here, because the browser that could ask starts later.
    this.door = await openDoor(handle, () => cookieHeader(this.cookies));
    const { process: browser, control } = await launchBrowser(join(this.dataFolder, 'browser'), this.door);
    this.browser = browser;
    this.control = control;
    const drawn = drawMenu(menu);
    this.windows = new Windows(control, {
      channels,
      menu: drawn,
      openExternal: (address) => this.openExternal(address),
      mainClosed: () => this.quit(),
      // The id is the row's index in `actions`, as `drawMenu` gave it out. An id with no entry
      // does nothing.
      choose: (id) => {
        const action = drawn.actions[id];
        if (typeof action === 'function') action();
        else if (action) void this.perform(action).catch(() => {});
      },
    });
    const { name, value } = this.door.cookie;
    // The "__Host-" prefix in the cookie's name makes the browser insist on `secure`, on the path
    // "/" and on no domain. With any of these changed it would refuse the cookie.
    const own = { name, value, url: ORIGIN, path: '/', secure: true, httpOnly: true, sameSite: 'None' };
    await Promise.all([
      this.send('Storage.setCookies', { cookies: [own] }),
      this.send('Browser.grantPermissions', { origin: ORIGIN, permissions: GRANTS }),
      this.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }),
    ]);
  }

  /** Completes when the last window has closed. */
  closed(): Promise<void> {
    return new Promise((resolve) => {
      // An exit that is already past would not be announced again, so the exit code is looked at
      // first.
      if (!this.browser || this.browser.exitCode !== null) resolve();
      else this.browser.once('exit', () => resolve());
    });
  }

  async fetch(address: string, init: RequestInit): Promise<Response> {
    if (!process.env['https_proxy'] && !process.env['HTTPS_PROXY']) return fetch(address, init);
    // Loaded only when a proxy is set. The agent takes the proxy's address from the environment,
    // and it must go with the `fetch` of its own package.
    const { EnvHttpProxyAgent, fetch: fetchByProxy } = await import('undici');
    const sent = { ...init, dispatcher: new EnvHttpProxyAgent() } as unknown as Parameters<
      typeof fetchByProxy
    >[1];
    return (await fetchByProxy(address, sent)) as unknown as Response;
  }

  async openWindow(address: string): Promise<void> {
    const session = await this.page();
    await this.send('Page.navigate', { url: address }, session);
    // Back must not lead to the empty page that the window began with. While the new page takes its place, the
    // browser refuses to forget it.
    for (let tries = 0; tries < 100; tries++) {
      if (await this.send('Page.resetNavigationHistory', {}, session).catch(() => null)) return;
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }

  load(address: string): void {
    void this.page()
      .then((session) => this.send('Page.navigate', { url: address }, session))
      .catch(() => {});
  }

  bringForward(): void {
    void this.raise().catch(() => {});
  }

  openExternal(address: string): void {
    const [program, ...before] =
      this.os === 'darwin'
        ? ['open']
        : this.os === 'win32'
          ? ['rundll32', 'url.dll,FileProtocolHandler']
          : ['xdg-open'];
    // The opener runs detached and unreferenced, so it neither ends with the program nor holds it
    // open. Without the error listener, a missing opener would bring the program down.
    spawn(program as string, [...before, address], { stdio: 'ignore', detached: true })
      .on('error', () => {})
      .unref();
  }

  async ask(question: Question): Promise<number> {
    const answer = await this.windows?.ask(question).catch(() => null);
    // With no window, or after a failed question, the last button counts as the answer: index 2 of
    // three. A question's last button should therefore be the harmless one.
    return answer ?? question.buttons.length - 1;
  }

  quit(): void {
    // The browser's exit is what `closed` waits for.
    void this.send('Browser.close').catch(() => {});
  }

  private send(method: string, params?: Record<string, unknown>, session?: string) {
    if (!this.control) return Promise.reject(new Error('The program has not started.'));
    return this.control.send(method, params, session);
  }

  private page(): Promise<string> {
    return this.windows?.main ?? Promise.reject(new Error('The program has not started.'));
  }

  private async raise(): Promise<void> {
    const session = await this.page();
    const { windowId, bounds } = await this.send('Browser.getWindowForTarget', {}, session);
    // The window's bounds belong to the browser as a whole, so that call goes without a session,
    // while the page's own call names one.
    if (bounds.windowState === 'minimized') {
      await this.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    }
    await this.send('Page.bringToFront', {}, session);
  }

  private async perform(role: Role): Promise<void> {
    const session = await this.page();
    // The page may ask first. The program ends with it.
    if (role === 'quit' || role === 'close') await this.send('Page.close', {}, session);
    else if (role === 'reload') await this.send('Page.reload', {}, session);
    else if (role === 'forceReload') await this.send('Page.reload', { ignoreCache: true }, session);
    else if (role === 'fullScreen') {
      const { windowId, bounds } = await this.send('Browser.getWindowForTarget', {}, session);
      // One menu row serves both ways: a window in full screen goes back to normal, and one in
      // another state goes to full screen.
      const windowState = bounds.windowState === 'fullscreen' ? 'normal' : 'fullscreen';
      await this.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
    }
  }
}
