/** `npm run shots`: a picture of every view, wide and narrow, in the folder "pictures". */
import { resolve } from 'node:path';
import { chromium } from '@playwright/test';
import { startSite } from '../server/server';
import { VIEW_SECTIONS } from '../src/shell/current-view';
import { findBrowser } from './browser.mjs';

const SIZES = { wide: { width: 1440, height: 900 }, narrow: { width: 390, height: 844 } };

const { server, address } = await startSite({ site: resolve('dist/site'), data: resolve('data'), port: 0 });
const browser = await chromium.launch({ executablePath: findBrowser({ headless: true }) });
for (const [size, viewport] of Object.entries(SIZES)) {
  const page = await browser.newPage({ viewport, hasTouch: size === 'narrow', isMobile: size === 'narrow' });
  for (const view of Object.keys(VIEW_SECTIONS)) {
    await page.goto(`${address}/#${view}`);
    await page.evaluate(() => document.fonts.ready);
    await page.waitForTimeout(300);
    await page.screenshot({ path: `pictures/${view}-${size}.png` });
  }
  await page.close();
}
await browser.close();
server.close();
console.log('The pictures are in "pictures".');
