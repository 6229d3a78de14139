/*
 * Starts the lock twice on one data folder inside this process: the first call listens, the second
 * delivers its link and gets false. Then it opens the shared folder's mode and expects a refusal.
 */
import { chmodSync, mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { takeInstanceLock } from './instance';

const folder = mkdtempSync(join(tmpdir(), 'lock-'));
afterEach(() => vi.unstubAllEnvs());
afterAll(() => rmSync(folder, { recursive: true }));

test('a second start hands its link to the first, through a place that nobody else can get at', async () => {
  // Without this variable the lock falls back to the system's temporary folder, which the next
  // line points at the test's own.
  vi.stubEnv('XDG_RUNTIME_DIR', undefined);
  vi.stubEnv('TMPDIR', folder);
  const link = 'velmoran://signin?state=a&code=b';
  const told = new Promise((resolve) => {
    void takeInstanceLock(folder, [], resolve).then(async (isFirst) => {
      expect(isFirst).toBe(true);
      expect(await takeInstanceLock(folder, [link], () => {})).toBe(false);
    });
  });
  expect(await told).toEqual([link]);
  const place = join(folder, `velmoran-${userInfo().uid}`);
  // The mask keeps the bits of group and others: 0o700 leaves 0, 0o777 leaves 0o77.
  expect(statSync(place).mode & 0o77).toBe(0);
  chmodSync(place, 0o777);
  await expect(takeInstanceLock(join(folder, 'other'), [], () => {})).rejects.toThrow('open to others');
});
