import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.mjs';

// Chosen once and inherited by the workers, so that several checkouts can be tested at the same time.
process.env['VELMORAN_TEST_PORT'] ??= String(20_000 + (process.pid % 20_000));
const port = Number(process.env['VELMORAN_TEST_PORT']);

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results/browser',
  fullyParallel: true,
  workers: '75%',
  // So long that only a test that hangs meets them, however busy the machine is.
  timeout: 300_000,
  expect: { timeout: 120_000 },
  reporter: [['dot'], ['json', { outputFile: 'test-results/browser.json' }]],
  webServer: {
    // In the folder that each run empties: some services take only so much a day.
    command: `npx tsx server/main.ts --port ${port} --data test-results/browser/data`,
    url: `http://127.0.0.1:${port}/`,
  },
  use: {
    baseURL: `http://127.0.0.1:${port}`,
    viewport: { width: 1440, height: 900 },
    // Without a graphics card, the frames of animations are most of what a test costs.
    contextOptions: { reducedMotion: 'reduce' },
    launchOptions: {
      executablePath: findBrowser({ headless: true }),
      args: [
        '--disable-background-networking',
        '--disable-component-update',
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        // An imitated graphics card, which the program leaves alone unless a test passes it off as a real one.
        '--enable-unsafe-webgpu',
      ],
    },
  },
});
