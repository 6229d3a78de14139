/** The packaged program's runtime. */
import { join, resolve } from 'node:path';
import {
  app,
  BrowserWindow,
  type BrowserWindowConstructorOptions,
  desktopCapturer,
  dialog,
  ipcMain,
  Menu,
  type MenuItemConstructorOptions,
  type MessageBoxSyncOptions,
  net,
  session,
  shell,
  type WebContents,
} from 'electron';
import type { Handle } from '../answers';
import { chooseSource } from '../capture';
import type { Channels } from '../channels';
import type { CookieStore } from '../cookies';
import type { MenuEntry, MenuPart, Role } from '../menu';
import type { Platform, Question, Updater } from '../platform';
import { isOurs, navigationWay, permissionGranted, plainUserAgent, popupWay, windowTitle } from '../rules';
import { APP_ID, BACKGROUND, ORIGIN, PRODUCT } from '../settings';
import { sendPast } from './network';

/**
 * Roles whose names differ from Electron's; `menuTemplate` passes any other role on unchanged.
 */
const ROLES: Partial<Record<Role, MenuItemConstructorOptions['role']>> = {
  fullScreen: 'togglefullscreen',
  developerTools: 'toggleDevTools',
};

/**
 * Shared by the main window and the popups allowed in `rulePopups`, so both get the same sandbox,
 * isolation and preload. The preload path is relative to the running bundle, which is why
 * `preload.cjs` must lie beside it.
 */
const WINDOW: BrowserWindowConstructorOptions = {
  autoHideMenuBar: true,
  backgroundColor: BACKGROUND,
  webPreferences: {
    preload: join(import.meta.dirname, 'preload.cjs'),
    contextIsolation: true,
    sandbox: true,
    spellcheck: true,
    backgroundThrottling: false,
  },
};

/**
 * The button order matters: `will-prevent-unload` takes index 0 as leaving. Closing the box counts
 * as 1, to stay.
 */
const LEAVING: MessageBoxSyncOptions = {
  title: PRODUCT,
  message: 'Leave the editor?',
  detail: "Something isn't saved yet, or still being made. It would be lost.",
  buttons: ['Leave', 'Stay'],
  defaultId: 1,
  cancelId: 1,
  noLink: true,
};

/** Whoever follows a link before the page is there has only left it. */
async function show(window: BrowserWindow, address: string): Promise<void> {
  // `loadURL` rejects with `ERR_ABORTED` when another navigation replaces this one. Other failures
  // still reach the caller.
  await window.loadURL(address).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ERR_ABORTED') throw error;
  });
}

export class ElectronPlatform implements Platform {
  readonly os = process.platform;
  readonly version = app.getVersion();
  readonly dataFolder = app.getPath('userData');
  /**
   * Null before the first window and again after it closes; `load`, `ask` and `activate` depend on
   * that.
   */
  private window: BrowserWindow | null = null;

  constructor(readonly updater: Updater) {
    app.setAppUserModelId(APP_ID);
    app.userAgentFallback = plainUserAgent(app.userAgentFallback, 'Electron');
    app.on('window-all-closed', () => {
      // On macOS a program stays alive without windows, and `activate` opens a new one.
      if (this.os !== 'darwin') app.quit();
    });
    app.on('activate', () => {
      if (!this.window) void this.openWindow(`${ORIGIN}/`);
    });
  }

  /**
   * The default session is looked up within each call, because the platform is constructed before
   * the app is ready and the session can't be used until then.
   */
  readonly cookies: CookieStore = {
    all: () => session.defaultSession.cookies.get({ url: ORIGIN }),
    set: ({ expires, ...cookie }) =>
      session.defaultSession.cookies.set({
        ...cookie,
        url: ORIGIN,
        secure: true,
        ...(expires === undefined ? {} : { expirationDate: expires }),
      }),
    remove: (name) => session.defaultSession.cookies.remove(ORIGIN, name),
  };

  /**
   * A second start exits at once, and the running program receives its arguments. Links that
   * arrive through `open-url` take the same path, wrapped as a list of one argument.
   */
  takeInstanceLock(onSecondStart: (args: readonly string[]) => void): Promise<boolean> {
    const first = app.requestSingleInstanceLock();
    if (!first) app.exit(0);
    app.on('second-instance', (_, args) => onSecondStart(args));
    app.on('open-url', (event, link) => {
      event.preventDefault();
      onSecondStart([link]);
    });
    return Promise.resolve(first);
  }

  registerScheme(scheme: string): void {
    const script = process.argv[1];
    // From a development launcher, the link must name the launcher and this program's script.
    if (process.defaultApp && script)
      app.setAsDefaultProtocolClient(scheme, process.execPath, [resolve(script)]);
    else app.setAsDefaultProtocolClient(scheme);
  }

  /**
   * Channels are registered before waiting, but everything on the session needs the app to be
   * ready. The `https` handler must be in place before `openWindow` loads an address, or that page
   * would go to the network instead of to `handle`.
   */
  async start(handle: Handle, channels: Channels, menu: readonly MenuPart[]): Promise<void> {
    for (const [channel, answer] of Object.entries(channels)) {
      ipcMain.handle(channel, (event, argument: unknown) => {
        // Judged by the frame that sends, not by its window: a foreign frame inside our page is
        // refused too. A frame that is already gone counts as an empty address.
        if (!isOurs(event.senderFrame?.url ?? '')) throw new Error('refused');
        return answer(argument);
      });
    }
    await app.whenReady();
    const shared = session.defaultSession;
    shared.protocol.handle('https', handle);
    shared.setPermissionRequestHandler((page, permission, answer, { requestingUrl }) =>
      answer(permissionGranted(permission, requestingUrl || page.getURL())),
    );
    // A sandboxed frame has no origin of its own; the page around it decides.
    shared.setPermissionCheckHandler((page, permission, origin) =>
      permissionGranted(permission, origin === 'null' ? (page?.getURL() ?? '') : origin),
    );
    // The list is a function, so sources are only gathered when `chooseSource` calls it, and the
    // zero size spares making thumbnails. System sound is added only when the page asked for it
    // and the system is Windows. Without a chosen source, the empty choice itself is the answer.
    shared.setDisplayMediaRequestHandler(async ({ audioRequested }, answer) => {
      const list = () =>
        desktopCapturer.getSources({ types: ['screen', 'window'], thumbnailSize: { width: 0, height: 0 } });
      const video = await chooseSource(list, (question) => this.ask(question));
      const sound = audioRequested && this.os === 'win32' ? { audio: 'loopback' as const } : {};
      answer(video && { video, ...sound });
    });
    shared.on('will-download', (_, item) => {
      item.setSaveDialogOptions({ defaultPath: join(app.getPath('downloads'), item.getFilename()) });
    });
    Menu.setApplicationMenu(Menu.buildFromTemplate(this.menuTemplate(menu)));
  }

  fetch(address: string, init: RequestInit): Promise<Response> {
    // `sendPast` bypasses custom protocol handlers; otherwise a request made while answering a
    // page would land in `handle` again.
    return sendPast((options) => net.request(options), address, init);
  }

  async openWindow(address: string): Promise<void> {
    const window = new BrowserWindow({
      ...WINDOW,
      width: 1440,
      height: 900,
      minWidth: 900,
      minHeight: 600,
      show: false,
      title: PRODUCT,
      icon: join(import.meta.dirname, 'icon.png'),
    });
    this.window = window;
    // The window is created hidden and appears once the page has something to draw, which avoids
    // an empty flash.
    window.once('ready-to-show', () => window.show());
    // The runtime asks nobody by itself: it would only stay open.
    window.webContents.on('will-prevent-unload', (event) => {
      const answer = dialog.showMessageBoxSync(window, LEAVING);
      // Here preventing the default means overriding the page's objection, so the window does
      // close.
      if (answer === 0) event.preventDefault();
    });
    window.on('closed', () => {
      // Cleared first, so that nothing uses the closed window. `destroy` then skips the popups'
      // unload questions.
      this.window = null;
      // Windows that the page has opened would keep the program running, without an editor.
      for (const other of BrowserWindow.getAllWindows()) other.destroy();
    });
    window.on('page-title-updated', (event, title) => {
      // Without this, Electron would put the page's own title on the window after the handler
      // returns.
      event.preventDefault();
      window.setTitle(windowTitle(title));
    });
    // The site may also lead elsewhere by a redirect.
    for (const leaving of ['will-navigate', 'will-redirect'] as const) {
      window.webContents.on(leaving as 'will-navigate', (event) => {
        // Frames inside the page may navigate freely. For the main frame, `inside` goes on,
        // `outside` is stopped and opened in the user's browser, and any other result is just
        // stopped.
        const way = event.isMainFrame ? navigationWay(event.url) : 'inside';
        if (way !== 'inside') event.preventDefault();
        if (way === 'outside') this.openExternal(event.url);
      });
    }
    this.rulePopups(window.webContents, false);
    window.webContents.on('did-create-window', (popup) => this.rulePopups(popup.webContents, true));
    await show(window, address);
  }

  load(address: string): void {
    if (this.window) void show(this.window, address);
  }

  bringForward(): void {
    // A minimized window has to be restored before it can come to the front.
    if (this.window?.isMinimized()) this.window.restore();
    this.window?.show();
    this.window?.focus();
  }

  openExternal(address: string): void {
    void shell.openExternal(address).catch(() => {});
  }

  async ask({ title, message, detail, buttons }: Question): Promise<number> {
    // Closing the box counts as the last button: with three buttons the answer is 2. Callers must
    // therefore put the harmless choice last.
    const box = { title, message, buttons: [...buttons], cancelId: buttons.length - 1, noLink: true };
    const options = detail ? { ...box, detail } : box;
    const { response } = await (this.window
      ? dialog.showMessageBox(this.window, options)
      : dialog.showMessageBox(options));
    return response;
  }

  quit(): void {
    app.quit();
  }

  private rulePopups(page: WebContents, fromPopup: boolean): void {
    page.setWindowOpenHandler(({ url }) => {
      const way = popupWay(url, fromPopup);
      if (way === 'outside') this.openExternal(url);
      // An allowed popup gets `WINDOW` explicitly, so its preload and sandbox don't depend on what
      // it would inherit from its opener.
      return way === 'inside' ? { action: 'allow', overrideBrowserWindowOptions: WINDOW } : { action: 'deny' };
    });
  }

  private menuTemplate(menu: readonly MenuPart[]): MenuItemConstructorOptions[] {
    const row = (entry: MenuEntry): MenuItemConstructorOptions => {
      if (entry.kind === 'line') return { type: 'separator' };
      const key = entry.key ? { accelerator: entry.key } : {};
      if (entry.kind === 'action') return { label: entry.label, click: entry.run, ...key };
      // The cast means the compiler won't notice a role that Electron doesn't know; a new role
      // with a different name needs an entry in `ROLES`.
      const role = ROLES[entry.role] ?? (entry.role as MenuItemConstructorOptions['role']);
      return { role, ...(entry.label ? { label: entry.label } : {}), ...key } as MenuItemConstructorOptions;
    };
    const parts = menu.map(({ label, entries }): MenuItemConstructorOptions => {
      // Only the first entry is examined. If it is the edit menu, the remaining entries of that
      // part are dropped.
      const [first] = entries;
      // The standard edit menu is a whole menu of the runtime's own.
      if (first?.kind === 'role' && first.role === 'editMenu') return { role: 'editMenu', label };
      return { label, submenu: entries.map(row) };
    });
    // macOS shows the first menu under the program's name, so the app menu has to come before the
    // others.
    return this.os === 'darwin' ? [{ role: 'appMenu' }, ...parts] : parts;
  }
}
