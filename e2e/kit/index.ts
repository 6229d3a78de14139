/**
 * The browser test bench: `test` gives each test a fresh page with an `editor` to drive it. An error in the page
 * or on its console fails the test that caused it.
 */
import { basename, join } from 'node:path';
import { type BrowserContext, test as base, expect, type FileChooser, type Page } from '@playwright/test';

export { expect } from '@playwright/test';
export * from './aac-encoder';
export * from './heic';
export * from './media';
export * from './person';

/** Most views are loaded only when the address names them, and their hook objects are complete only then. */
export async function viewReady(page: Page): Promise<void> {
  const view = new URL(page.url()).hash.slice(1) || 'home';
  const coming = page.locator('.empty[role=status]', { hasText: 'Loading…' });
  const content = page.locator(`#view-${view} > *`, { hasNot: coming });
  await content.first().waitFor({ state: 'attached' });
}

interface TemplateHook {
  IM_TEMPLATES: readonly (readonly [name: string])[];
  useTpl(index: number): Promise<void>;
}

interface ShellHook {
  arrive(this: void, view: string): Promise<void>;
}

export class Editor {
  readonly errors: string[] = [];
  private readonly expected: RegExp[] = [];

  constructor(
    readonly page: Page,
    private readonly folder: string,
  ) {
    const note = (text: string) => {
      if (!this.expected.some((pattern) => pattern.test(text))) this.errors.push(text);
    };
    page.on('pageerror', (error) => note(error.stack ?? error.message));
    // Without a listener the browser shows its own picker, and stops doing so a moment after `pick` has begun.
    page.on('filechooser', () => {});
    page.on('console', (message) => {
      if (message.type() === 'error') note(message.text());
    });
  }

  /** Errors that a test brings about on purpose. */
  expectError(pattern: RegExp): void {
    this.expected.push(pattern);
  }

  /** Opens the program at a view, "audio" say; `query` is the address's query, "?tool=nr" say. */
  async open(view = 'home', query = ''): Promise<void> {
    await this.stored();
    await this.page.goto(`/${query}${view === 'home' ? '' : `#${view}`}`);
    await viewReady(this.page);
  }

  /** Loads the page anew, once nothing is lost by that. */
  async reload(): Promise<void> {
    await this.stored();
    await this.page.reload();
    await viewReady(this.page);
  }

  /** Completes when the browser would close the page without a question. Here it never asks, and work would be lost. */
  async stored(): Promise<void> {
    const leave = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
    await expect.poll(() => this.page.evaluate(leave)).toBe(true);
  }

  /** Shows another view of the open program; completes when its buttons can be pressed. */
  async arrive(view: string): Promise<void> {
    await this.page.evaluate((to) => {
      const { arrive } = (globalThis as unknown as { __velmoranAudio: ShellHook }).__velmoranAudio;
      return arrive(to);
    }, view);
  }

  /** Runs what opens a file picker, and chooses these files in it. */
  async pick(press: () => Promise<unknown>, files: Parameters<FileChooser['setFiles']>[0]): Promise<void> {
    const [chooser] = await Promise.all([this.page.waitForEvent('filechooser'), press()]);
    await chooser.setFiles(files);
  }

  /** Opens the video editor and adds this file as its first clip. */
  async openClip(file: string): Promise<void> {
    await this.open('video');
    await this.pick(() => this.page.locator('#vAdd').click(), file);
    await expect.poll(() => this.page.evaluate('__velmoran.VX.v1.length')).toBe(1);
  }

  /** Begins a design from the template of that name, once the start screen shows templates. */
  async useTemplate(name: string): Promise<void> {
    await this.page.locator('#imTplHome [data-tpl]').first().waitFor();
    await this.page.evaluate((wanted) => {
      const { IM_TEMPLATES, useTpl } = (globalThis as unknown as { __velmoranImage: TemplateHook })
        .__velmoranImage;
      return useTpl(IM_TEMPLATES.findIndex(([known]) => known === wanted));
    }, name);
  }

  /** Drops files from outside onto an element, at a place of the window where that matters. */
  async drop(
    selector: string,
    files: { name: string; type: string; data: Buffer }[],
    at: { clientX?: number; clientY?: number } = {},
  ): Promise<void> {
    const given = files.map(({ name, type, data }) => ({ name, type, text: data.toString('base64') }));
    const transfer = await this.page.evaluateHandle((all) => {
      const dropped = new DataTransfer();
      for (const { name, type, text } of all) {
        dropped.items.add(new File([Uint8Array.from(atob(text), (c) => c.charCodeAt(0))], name, { type }));
      }
      return dropped;
    }, given);
    for (const type of ['dragenter', 'dragover', 'drop']) {
      await this.page.dispatchEvent(selector, type, { dataTransfer: transfer, ...at });
    }
  }

  /** Two fingers, side by side around a spot, that go from the first of these distances to the others. */
  async pinch(x: number, y: number, distances: readonly number[]): Promise<void> {
    const session = await this.page.context().newCDPSession(this.page);
    for (const [i, apart] of distances.entries()) {
      await session.send('Input.dispatchTouchEvent', {
        type: i ? 'touchMove' : 'touchStart',
        touchPoints: [-apart, apart].map((way, id) => ({ x: x + way / 2, y, id })),
      });
    }
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  }

  /** Runs what saves a file; answers where it lies, under the name it was given. */
  async saved(press: () => Promise<unknown>): Promise<string> {
    const [download] = await Promise.all([this.page.waitForEvent('download'), press()]);
    const file = join(this.folder, basename(download.suggestedFilename()));
    await download.saveAs(file);
    return file;
  }

  /** Closes the page: the browser must ask whether to leave, and is told not to. */
  async staysOpen(): Promise<void> {
    const [question] = await Promise.all([
      this.page.waitForEvent('dialog'),
      this.page.close({ runBeforeUnload: true }),
    ]);
    await question.dismiss();
  }

  /**
   * The toast. Its text stays when it has gone, so that a slow machine can't miss it. One that was taken away at once,
   * so that nobody could see it, doesn't count.
   */
  toast() {
    return this.page.locator('#toastMsg:not([data-unseen])');
  }
}

/** Templates look for photos wherever they show. Tests that are about photos have answers of their own. */
export async function findNoPhotos(context: BrowserContext): Promise<void> {
  await context.route('**/api/stock?*type=photo*', (route) => route.fulfill({ json: { items: [] } }));
  await context.route(/openverse/, (route) => route.fulfill({ json: { results: [] } }));
}

const AI_OFFERS = /\/api\/ai\/\w+\?there$/;

/** As on a site with models of its own: what they answer is up to each test. */
async function offerAi(context: BrowserContext): Promise<void> {
  await context.route(AI_OFFERS, (route) => route.fulfill({ json: { there: true } }));
}

/** Most sites, as after `npm start`. */
export const withoutAi = (page: Page): Promise<void> => page.context().unroute(AI_OFFERS);

/** Messages that offer something stay until it is pressed: on a busy machine that can take longer than they last. */
function keepOffers(): void {
  const begin = globalThis.setTimeout;
  const lasting = (run: TimerHandler, ms = 0, ...given: unknown[]) => {
    const isOffered = ms >= 6000 && document.getElementById('toastAct')?.hidden === false;
    return begin(run, isOffered ? 600_000 : ms, ...given);
  };
  globalThis.setTimeout = lasting as typeof setTimeout;
}

/** Marks messages that had gone again before the page was drawn. */
function markUnseen(): void {
  document.addEventListener('DOMContentLoaded', () => {
    const message = document.getElementById('toastMsg');
    if (!message?.parentElement) return;
    let seen = message.textContent;
    const look = () => {
      if (message.parentElement?.classList.contains('show')) seen = message.textContent;
      message.toggleAttribute('data-unseen', message.textContent !== seen);
    };
    const changes = { attributes: true, attributeFilter: ['class'], childList: true, subtree: true };
    new MutationObserver(look).observe(message.parentElement, changes);
  });
}

export const test = base.extend<{ editor: Editor }>({
  // For every test, so that none overlooks an error of its page.
  editor: [
    async ({ page }, use, info) => {
      const editor = new Editor(page, info.outputPath());
      await page.context().addInitScript(keepOffers);
      await page.context().addInitScript(markUnseen);
      await findNoPhotos(page.context());
      await offerAi(page.context());
      await use(editor);
      // Without those answers the page may meet others.
      const errors = [...editor.errors];
      // What is still on its way has nobody left to answer it. The page may have been closed, or stopped.
      const answering = [page, page.context()];
      await Promise.allSettled(answering.map((one) => one.unrouteAll({ behavior: 'ignoreErrors' })));
      if (errors.length > 0) throw new Error(`The page reported errors:\n${errors.join('\n')}`);
    },
    { auto: true },
  ],
});
