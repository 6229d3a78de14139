/**
 * `npm run shots`: a picture of every view, wide and narrow, in the folder "pictures". `npm run shots -- templates`: the
 * designs that people can begin with, on contact sheets; photos for them come from `data/media/photo`.
 */
import { resolve } from 'node:path';
import { chromium } from '@playwright/test';
import { startSite } from '../server/server';
import { VIEW_SECTIONS } from '../src/shell/current-view';
import { findBrowser } from './browser.mjs';
import { drawTemplateSheets } from './template-sheets';

const SIZES = { wide: { width: 1440, height: 900 }, narrow: { width: 390, height: 844 } };

const { server, address } = await startSite({ site: resolve('dist/site'), data: resolve('data'), port: 0 });
const browser = await chromium.launch({
  executablePath: findBrowser({ headless: true }),
  // They are part of how a view looks.
  ignoreDefaultArgs: ['--hide-scrollbars'],
});

async function drawViews(size: string, viewport: (typeof SIZES)['wide']): Promise<void> {
  const page = await browser.newPage({ viewport, hasTouch: size === 'narrow', isMobile: size === 'narrow' });
  for (const view of Object.keys(VIEW_SECTIONS)) {
    await page.goto(`${address}/#${view}`);
    await page.evaluate(() => document.fonts.ready);
    await page.waitForTimeout(300);
    await page.screenshot({ path: `pictures/${view}-${size}.png` });
  }
  await page.close();
}

if (process.argv.includes('templates')) await drawTemplateSheets(browser, address, 'pictures/templates');
else for (const [size, viewport] of Object.entries(SIZES)) await drawViews(size, viewport);
await browser.close();
server.close();
console.log('The pictures are in "pictures".');
