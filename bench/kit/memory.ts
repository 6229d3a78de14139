/*
 * Samples the resident memory of the browser's renderer processes while a promise runs, and gives
 * back the largest single reading, not a sum. The process ids are taken once, before the first
 * look; a timer then reads each one's status under `/proc`, as Linux has it.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';

const OFTEN_MS = 200;

/** The most memory that the page's process held meanwhile, in MB. */
export async function watchMemory(page: Page, work: Promise<unknown>): Promise<number> {
  const session = await page.context().browser()!.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const pages = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
  let most = 0;
  const look = () => {
    for (const id of pages) {
      const [, kilobytes] = /VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${id}/status`, 'utf8')) ?? [];
      most = Math.max(most, Number(kilobytes) / 1024);
    }
  };
  const timer = setInterval(look, OFTEN_MS);
  await work.finally(() => clearInterval(timer));
  return most;
}
