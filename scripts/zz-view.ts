/*
 * Takes a picture of each view named on the command line, in a wide window and in a phone-sized
 * one, from a site server of its own. The name serves both as the address's hash and in the
 * picture's file name.
 */
import { resolve } from 'node:path';
import { chromium } from '@playwright/test';
import { startSite } from '../server/server';
import { findBrowser } from './browser.mjs';

const { server, address } = await startSite({ site: resolve('dist/site'), data: '/tmp/data', port: 0 });
const browser = await chromium.launch({ executablePath: findBrowser({ headless: true }) });
for (const view of process.argv.slice(2))
  for (const [name, viewport, mobile] of [
    ['w', { width: 1440, height: 900 }, false],
    ['n', { width: 390, height: 844 }, true],
  ] as const) {
    // A new page for each picture, so no view starts from the state another left in its page.
    const page = await browser.newPage({ viewport, isMobile: mobile, hasTouch: mobile, deviceScaleFactor: 1 });
    page.on('pageerror', (e) => console.log('ERR', e.message));
    page.on('console', (m) => m.type() === 'error' && console.log(m.text()));
    await page.goto(address + '/#' + view);
    await page.waitForTimeout(900);
    await page.screenshot({ path: `/tmp/v-${view}-${name}.png` });
    await page.close();
  }
await browser.close();
server.close();
process.exit(0);
