/*
 * Runs the desktop program as a real process and drives its window through the browser's debugging
 * port. A `Desktop` owns a temporary home, the process and the connection to its browser. The test
 * starts it twice on the same home, first against the test site and then against an address where
 * nothing listens, to see what is kept. A small script in PATH plays the user's browser and notes
 * addresses, which `opened` reads back. The home may be removed only once the program has ended,
 * so `quit` comes first.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { type Browser, chromium, expect, type Page, test } from '@playwright/test';

/**
 * The path is relative, so the tests have to be run from the project's root.
 */
const PROGRAM = ['--import', 'tsx', 'host/chromium/main.ts'];

/**
 * Port 0 lets the system choose. The server is closed before the number is handed out, so that the
 * program can listen there, or nobody at all, as in the offline part.
 */
function freePort(): Promise<number> {
  return new Promise((resolve) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const address = server.address();
      server.close(() => resolve(typeof address === 'object' && address ? address.port : 0));
    });
  });
}

/** The program on a home of its own, where "the user's browser" only notes what it is asked to open. */
class Desktop {
  private readonly env: NodeJS.ProcessEnv;
  /** Short, since the program's socket lies in it and such names have 107 letters at most. */
  readonly home = mkdtempSync(join(tmpdir(), 'velmoran-'));
  private readonly outside: string;
  private program: ChildProcess | null = null;
  private browser: Browser | null = null;

  constructor() {
    const { home } = this;
    this.outside = join(home, 'opened');
    mkdirSync(join(home, 'bin'), { recursive: true });
    const opener = join(home, 'bin/xdg-open');
    // Appends the first argument as a line of its own, so the file lists the opened addresses in
    // order.
    writeFileSync(opener, `#!/bin/sh\nprintf '%s\\n' "$1" >> '${this.outside}'\n`);
    chmodSync(opener, 0o755);
    // The home's `bin` comes first in PATH, so its `xdg-open` is found before the system's. The
    // data and runtime folders keep the program away from the user's own files and from a copy
    // that is already running.
    this.env = {
      ...process.env,
      HOME: home,
      XDG_DATA_HOME: join(home, 'data'),
      XDG_RUNTIME_DIR: home,
      PATH: `${join(home, 'bin')}${delimiter}${process.env['PATH']}`,
    };
  }

  /**
   * The file doesn't exist until something has been opened, which counts as an empty list.
   */
  opened(): string[] {
    return existsSync(this.outside) ? readFileSync(this.outside, 'utf8').trim().split('\n') : [];
  }

  async start(upstream: string): Promise<Page> {
    const port = await freePort();
    this.program = spawn(process.execPath, PROGRAM, {
      stdio: 'inherit',
      env: {
        ...this.env,
        VELMORAN_UPSTREAM: upstream,
        VELMORAN_BROWSER_FLAGS: `--headless=new --remote-debugging-port=${port}`,
      },
    });
    // The port answers only when the browser is up, so connecting is tried again until it works.
    await expect(async () => {
      this.browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    }).toPass();
    const page = this.browser?.contexts()[0]?.pages()[0];
    if (!page) throw new Error('The program shows no window.');
    await expect(page.locator('#view-home h1')).toBeVisible();
    return page;
  }

  /** Starts the program once more, as the system does for a link; answers how that start ended. */
  startAgain(link: string): Promise<number | null> {
    // The same environment leads it to the running program. It gets no debugging port, as it is to
    // pass on the link and end.
    const second = spawn(process.execPath, [...PROGRAM, link], { stdio: 'inherit', env: this.env });
    return new Promise((resolve) => second.on('exit', resolve));
  }

  async ended(): Promise<void> {
    await expect.poll(() => this.program?.exitCode).toBe(0);
  }

  /**
   * Can be called at any time: before a start or after the program has ended it does nothing.
   */
  async quit(): Promise<void> {
    const { program } = this;
    if (!program || program.exitCode !== null) return;
    // Listens before the browser is told to close; an exit in between would otherwise be missed
    // and waited for in vain.
    const ended = new Promise((resolve) => program.on('exit', resolve));
    const session = await this.browser?.newBrowserCDPSession();
    // The connection may break before the answer arrives, which is no failure here.
    await session?.send('Browser.close').catch(() => {});
    // However a test ends, nothing of the program may go on.
    const timer = setTimeout(() => program.kill(), 10_000);
    await ended;
    clearTimeout(timer);
  }
}

test('the desktop program opens the editor, signs in through the user’s browser and works offline', async ({
  baseURL,
}) => {
  const desktop = new Desktop();
  try {
    let page = await desktop.start(baseURL ?? '');
    expect(page.url()).toMatch(/^https:\/\/[\w.]+\/$/);
    // Browsers allow `SharedArrayBuffer` in a page only when this is true.
    expect(await page.evaluate('crossOriginIsolated')).toBe(true);
    const statuses = await page.evaluate(async () => {
      const missing = await fetch('/guide/nothing');
      const refused = await fetch('/api/err', { method: 'POST', body: '{}' });
      return [missing.status, refused.status];
    });
    expect(statuses).toEqual([404, 400]);

    // Not awaited yet: the promise stays open until the link with the same `state` has come back
    // through a second start.
    const signedIn = page.evaluate('velmoranDesktop.signIn()') as Promise<{ code: string; verifier: string }>;
    await expect.poll(() => desktop.opened().length).toBe(1);
    const state = new URL(desktop.opened()[0] ?? '').searchParams.get('state');
    expect(await desktop.startAgain(`velmoran://signin?state=${state}&code=once`)).toBe(0);
    expect((await signedIn).code).toBe('once');

    const inside = page.url();
    // The timer lets `evaluate` return before the page tries to leave; otherwise the navigation
    // could break the call.
    await page.evaluate("setTimeout(() => { location.href = 'https://example.com/a'; })");
    await expect.poll(() => desktop.opened().at(-1)).toBe('https://example.com/a');
    await page.evaluate("setTimeout(() => open('https://example.com/b', '_blank', 'noopener'))");
    await expect.poll(() => desktop.opened().at(-1)).toBe('https://example.com/b');
    expect(page.url()).toBe(inside);
    await page.evaluate("localStorage.setItem('velmoran.kept', '1')");
    await desktop.quit();

    // Nothing listens there: the site can't be reached.
    page = await desktop.start(`http://127.0.0.1:${await freePort()}`);
    // Written in the first run. It is still there because the home and the page's origin are the
    // same.
    expect(await page.evaluate("localStorage.getItem('velmoran.kept')")).toBe('1');
    const part = await page.evaluate(async () => {
      // Bytes 4 to 7 of an MP4 file hold the type of its first box, `ftyp`. So this checks that a
      // part of a file is cut out correctly without the site.
      const answer = await fetch('/demo/demo.mp4', { headers: { Range: 'bytes=4-7' } });
      return [answer.status, await answer.text()];
    });
    expect(part).toEqual([206, 'ftyp']);

    // "Quit" leaves the question to the page. What that has opened goes with it.
    await page.evaluate("open('/support')");
    await expect.poll(() => page.context().pages().length).toBe(2);
    await page.evaluate("addEventListener('beforeunload', (event) => event.preventDefault())");
    // Chrome asks a `beforeunload` question only on a page that the user has touched.
    await page.mouse.click(5, 5);
    const quit = async () => {
      for (const key of ['Alt', 'Enter', 'Tab', 'Tab']) await page.keyboard.press(key);
      // Waits for the dialog before the key is pressed, so that it can't be missed.
      const question = page.waitForEvent('dialog');
      // The page may answer the key only once the question has been answered.
      page.keyboard.press('Enter').catch(() => {});
      return question;
    };
    // Refusing must leave the program running with its page visible; accepting must end it with
    // code 0.
    await (await quit()).dismiss();
    expect(await page.evaluate('document.visibilityState')).toBe('visible');
    await (await quit()).accept();
    await desktop.ended();
  } finally {
    await desktop.quit();
    rmSync(desktop.home, { recursive: true, maxRetries: 5 });
  }
});
