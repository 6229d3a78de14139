/*
 * Starts the built site and takes pictures of its tips and its search in a headless browser, first
 * in a wide window, then in a phone-sized one with touch. Each round goes through the same states
 * in order on one page, with fixed waits between them. The pictures land in /tmp with `w` or `n`
 * in their names; errors in the page are only printed.
 */
import { resolve } from 'node:path';
import { chromium } from '@playwright/test';
import { startSite } from '../server/server';
import { findBrowser } from './browser.mjs';
const { server, address } = await startSite({ site: resolve('dist/site'), data: '/tmp/data', port: 0 });
const browser = await chromium.launch({ executablePath: findBrowser({ headless: true }) });
for (const [name, viewport, mobile] of [['w', { width: 1440, height: 900 }, false], ['n', { width: 390, height: 844 }, true]] as const) {
  const page = await browser.newPage({ viewport, isMobile: mobile, hasTouch: mobile, deviceScaleFactor: 1 });
  page.on('pageerror', (e) => console.log('ERR', e.message)); page.on('console', m => m.type() === 'error' && console.log(m.text()));
  await page.goto(address + '/?uxtips#audio'); await page.waitForTimeout(2800);
  await page.screenshot({ path: `/tmp/u-tip-${name}.png` });
  await page.locator('#uxSearchB').click(); await page.waitForTimeout(400);
  await page.screenshot({ path: `/tmp/u-all-${name}.png` });
  // This types into whatever has the focus, so it relies on the click before it; `fill` below
  // names its field and replaces the text.
  await page.keyboard.type('remove noise'); await page.waitForTimeout(200);
  await page.screenshot({ path: `/tmp/u-q-${name}.png` });
  await page.fill('#uxQ', 'xylophone'); await page.waitForTimeout(200);
  await page.screenshot({ path: `/tmp/u-none-${name}.png` });
  await page.goto(address + '/#home'); await page.reload(); await page.waitForTimeout(600);
  await page.fill('#uxHomeQ', 'cut'); await page.waitForTimeout(300);
  await page.screenshot({ path: `/tmp/u-home-${name}.png` });
  await page.close();
}
await browser.close(); server.close(); process.exit(0);
