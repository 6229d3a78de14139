/** The built editor in a browser, for what can only be measured there. */
import { resolve } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import { findBrowser } from '../../scripts/browser.mjs';
import { startSite } from '../../server/server';

/** In the page: a database that takes each record as it is, to compare the editor's own store with. */
export async function openPlainStore(): Promise<(record: object) => Promise<unknown>> {
  const opened = await new Promise<IDBDatabase>((done) => {
    const request = indexedDB.open('bench', 1);
    request.onupgradeneeded = () => request.result.createObjectStore('s');
    request.onsuccess = () => done(request.result);
  });
  return (record) =>
    new Promise((done) => {
      const transaction = opened.transaction('s', 'readwrite');
      transaction.objectStore('s').put(record, 'record');
      transaction.oncomplete = done;
    });
}

/** An address with a view completes when that editor is there, with all that the benches call. */
function awaitEditors(page: Page): void {
  const go = page.goto.bind(page);
  page.goto = async (address, options) => {
    const answer = await go(address, options);
    const view = address.split('#')[1];
    if (view) await page.evaluate(`__velmoranAudio.arrive(${JSON.stringify(view)})`);
    return answer;
  };
}

/** Runs `work` on a page that shows the editor; its profile lasts, since a private one limits what can be stored. */
export async function inEditor(work: (page: Page) => Promise<void>): Promise<void> {
  const site = await startSite({ site: resolve('dist/site'), data: resolve('test-results/data'), port: 0 });
  const browser = await chromium.launchPersistentContext('', {
    executablePath: findBrowser({ headless: true }),
    baseURL: site.address,
  });
  try {
    const page = await browser.newPage();
    awaitEditors(page);
    // The runner names functions by a helper that the page doesn't have.
    await page.addInitScript('globalThis.__name = (given) => given');
    await page.addInitScript(`globalThis.openPlainStore = ${openPlainStore}`);
    await page.goto(site.address);
    await work(page);
  } finally {
    await browser.close();
    await site.end();
  }
}

/** Goes to the image editor, whose parts are then at hand in the page. */
export async function openImages(page: Page): Promise<void> {
  await page.goto('/#image');
  await page.waitForFunction(
    () => 'imStartDoc' in (window as never as Record<string, object>)['__velmoranImage']!,
  );
}
