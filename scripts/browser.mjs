/** Finds a Chromium-class browser on this machine. Plain JavaScript: it runs before anything is installed. */
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'brave-browser',
];

const PLACES = {
  darwin: [
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ],
  win32: ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA'].flatMap((folder) => {
    const base = process.env[folder];
    return base
      ? [
          join(base, 'Google/Chrome/Application/chrome.exe'),
          join(base, 'Microsoft/Edge/Application/msedge.exe'),
        ]
      : [];
  }),
};

const FIREFOX = {
  darwin: ['/Applications/Firefox.app/Contents/MacOS/firefox'],
  win32: ['C:/Program Files/Mozilla Firefox/firefox.exe'],
};

/** @param {string} path */
function canRun(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/** @param {string} name */
export function findOnPath(name) {
  const folders = (process.env['PATH'] ?? '').split(delimiter).filter(Boolean);
  return folders.map((folder) => join(folder, name)).find(canRun);
}

/**
 * The browser's program file, or nothing. The variable VELMORAN_BROWSER names another one.
 * @param {{ headless?: boolean }} [options] With `headless`, a build without windows is preferred: it starts faster.
 * @returns {string | undefined}
 */
export function findBrowser({ headless = false } = {}) {
  const chosen = process.env['VELMORAN_BROWSER'];
  if (chosen) return chosen;
  const names = headless ? ['chromium-headless-shell', ...NAMES] : NAMES;
  const installed = PLACES[/** @type {'darwin' | 'win32'} */ (process.platform)] ?? [];
  return names.map(findOnPath).find(Boolean) ?? installed.find(canRun);
}

/** Firefox's program file, or nothing. */
export function findFirefox() {
  const installed = FIREFOX[/** @type {'darwin' | 'win32'} */ (process.platform)] ?? [];
  return ['firefox-esr', 'firefox'].map(findOnPath).find(Boolean) ?? installed.find(canRun);
}
