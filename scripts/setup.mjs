/**
 * Makes a fresh machine ready: dependencies and a browser; with --tests also what the browser tests check files
 * with. Does nothing when all is there. Plain JavaScript: it runs before anything is installed.
 */
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser, findFirefox, findOnPath } from './browser.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const forTests = process.argv.includes('--tests');

/** @param {string} command @param {string[]} args */
function run(command, args) {
  const { status } = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  return status === 0;
}

function installDependencies() {
  const stamp = join(root, 'node_modules/.velmoran-setup');
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  console.log('Installing what Velmoran needs…');
  if (!run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])) {
    console.error('The dependencies could not be installed. Check your connection and try again.');
    process.exit(1);
  }
  writeFileSync(stamp, wanted);
}

/** @param {string[]} packages Debian's names. */
function installSystemPackages(packages) {
  if (process.platform !== 'linux' || !findOnPath('apt-get') || process.getuid?.() !== 0) return false;
  console.log(`Installing ${packages.join(', ')}…`);
  const quiet = ['-y', '-q', '--no-install-recommends'];
  return run('apt-get', ['update', '-q']) && run('apt-get', ['install', ...quiet, ...packages]);
}

function provideBrowser() {
  if (findBrowser()) return;
  if (installSystemPackages(forTests ? ['chromium', 'chromium-headless-shell'] : ['chromium'])) return;
  console.error(
    'Velmoran needs Chrome, Chromium or Edge. Install one, or name its program file in VELMORAN_BROWSER.',
  );
  process.exit(1);
}

/** Other programs that read what the editor saves, so that a test doesn't only believe our own reader; and one that speaks. */
function provideCheckers() {
  const missing = Object.entries({
    ffprobe: 'ffmpeg',
    pdftoppm: 'poppler-utils',
    unzip: 'unzip',
    'espeak-ng': 'espeak-ng',
  }).filter(([program]) => !findOnPath(program));
  if (!findFirefox()) missing.push(['Firefox', 'firefox-esr']);
  if (missing.length === 0 || installSystemPackages(missing.map(([, name]) => name))) return;
  console.error(`The tests need ${missing.map(([program]) => program).join(' and ')}. Please install them.`);
  process.exit(1);
}

const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
if (major < 20 || major === 21 || (major === 20 && minor < 19) || (major === 22 && minor < 12)) {
  console.error(
    `Velmoran needs Node 20.19, 22.12 or newer. This is ${process.versions.node}: see https://nodejs.org`,
  );
  process.exit(1);
}
installDependencies();
provideBrowser();
if (forTests) provideCheckers();
