/**
 * `npm test`: everything side by side, the browser tests as soon as the site is built. `npm test -- video/core` runs
 * only the tests of that room, or those with that name.
 */
import { spawn } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { basename } from 'node:path';
import { needsBuild } from './build';

interface Step {
  name: string;
  command: string;
}

const CHECKS: readonly Step[] = [
  { name: 'types', command: 'tsc' },
  { name: 'lint', command: 'biome check --error-on-warnings .' },
  { name: 'floors', command: 'tsx scripts/check-floors.ts' },
];
const UNIT_TESTS: Step = {
  name: 'unit tests',
  command:
    'vitest run --passWithNoTests --reporter=default --reporter=json --outputFile.json=test-results/unit.json',
};
const BUILD: Step = { name: 'build', command: 'vite build --logLevel warn' };
const BROWSER_TESTS: Step = { name: 'browser tests', command: 'playwright test' };

/** Browser tests lie side by side, named after what people do. These are how the names of each room's begin. */
const BROWSER_TESTS_OF: Readonly<Record<string, string>> = {
  shell: 'access boot errors guidance links loading page-scripts saving sliders start store views',
  models: 'sound-models image-objects video-captions video-vision video-voice voices',
  'audio/dsp': 'effects pitch-editor sound- transcript',
  'audio/editor': 'audio- effects pitch-editor transcript',
  'audio/mix': 'mix audio-projects',
  'audio/batch': 'batch',
  library: 'library made-sound sounds',
  music: 'audio-projects keys-sound piano-roll practice song-tools',
  'video/core': 'compose grade timeline video-',
  'video/tools': 'stickers tracking transcript video- voices',
  'video/finish': 'colour-page grade masters nodes publish stills video-look video-mixer',
  image: 'image-',
  autovideo: 'auto-edit clips shorts text-video video-templates',
  quicktools: 'quick- send',
  selftest: 'selftest',
  site: 'account chat community contact desktop-signin pages',
  host: 'desktop',
};

/** Of a room, a folder in it or several rooms; else those that have the name themselves. */
function browserTestsOf(name: string): string[] {
  const files = readdirSync('e2e').filter((file) => file.endsWith('.test.ts'));
  // The slash at the end makes only whole folder names match: `src/video/core/` and `video/core`
  // both become `video/core/`, and `mus` doesn't find `music`.
  const asked = `${name.replace(/^src\//, '').replace(/\/$/, '')}/`;
  // The first test finds the room around a deeper folder, the second the rooms below a higher one,
  // so `video` takes in core, tools and finish.
  const rooms = Object.keys(BROWSER_TESTS_OF).filter(
    (room) => asked.startsWith(`${room}/`) || `${room}/`.startsWith(asked),
  );
  const begins = rooms.flatMap((room) => BROWSER_TESTS_OF[room]!.split(' '));
  // It is the files that are filtered, so one that fits several beginnings is still listed once.
  if (begins.length > 0) return files.filter((file) => begins.some((begin) => file.startsWith(begin)));
  return files.filter((file) => file.includes(basename(name, '.test.ts')));
}

/** Runs a step and shows what it says only when it fails. */
function run({ name, command }: Step): Promise<boolean> {
  const began = Date.now();
  return new Promise((resolve) => {
    const child = spawn(`npx --no-install ${command}`, { shell: true, stdio: ['ignore', 'pipe', 'pipe'] });
    let said = '';
    child.stdout.on('data', (text) => (said += text));
    child.stderr.on('data', (text) => (said += text));
    // `close` comes only after both streams have ended, so `said` is complete by then. A failed
    // step resolves with false and doesn't reject, which lets the steps beside it run to their end
    // and be reported.
    child.on('close', (status) => {
      const seconds = ((Date.now() - began) / 1000).toFixed(1);
      console.log(`${status === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
      if (status !== 0) console.log(said);
      resolve(status === 0);
    });
  });
}

/**
 * A report that is missing or can't be read counts as no tests at all; whether its step failed is
 * told by `fine`. The `never` lets each caller declare the shape that it expects.
 */
function count(file: string, read: (report: never) => [passed: number, failed: number]): [number, number] {
  try {
    return read(JSON.parse(readFileSync(file, 'utf8')) as never);
  } catch {
    return [0, 0];
  }
}

// Reports of an earlier run must not be counted.
for (const report of ['unit', 'browser']) rmSync(`test-results/${report}.json`, { force: true });
mkdirSync('test-results', { recursive: true });

async function everything(): Promise<boolean> {
  // A failed build answers for the browser tests too, which then don't start.
  const inBrowser = run(BUILD).then((built) => built && run(BROWSER_TESTS));
  return (await Promise.all([...CHECKS.map(run), run(UNIT_TESTS), inBrowser])).every(Boolean);
}

async function testsOf(name: string): Promise<boolean> {
  const files = browserTestsOf(name).map((file) => `e2e/${file}`);
  const inBrowser = async () => {
    // Having no browser test is no failure here, as the name may belong to unit tests alone; the
    // exit at the end still asks for at least one pass.
    if (files.length === 0) {
      console.log(`No browser test belongs to "${name}".`);
      return true;
    }
    if ((await needsBuild()) && !(await run(BUILD))) return false;
    return run({ ...BROWSER_TESTS, command: `${BROWSER_TESTS.command} ${files.join(' ')}` });
  };
  // `--passWithNoTests` keeps this step from failing for a name that only browser tests have.
  const inNode = run({ ...UNIT_TESTS, command: `${UNIT_TESTS.command} ${name}` });
  return (await Promise.all([inNode, inBrowser()])).every(Boolean);
}

const [name] = process.argv.slice(2);
// The name becomes part of a shell command, so only word characters, dots, slashes and hyphens get
// through: `video/core` does, `a b` throws before anything runs.
if (name && !/^[\w./-]+$/.test(name)) throw new Error(`"${name}" is neither a room nor a test.`);
const fine = await (name ? testsOf(name) : everything());

const unit = count('test-results/unit.json', (report: { numPassedTests: number; numFailedTests: number }) => [
  report.numPassedTests,
  report.numFailedTests,
]);
/**
 * Skipped and flaky tests are in neither of these two numbers, so they don't enter the totals.
 */
const browser = count(
  'test-results/browser.json',
  ({ stats }: { stats: { expected: number; unexpected: number } }) => [stats.expected, stats.unexpected],
);
const [passed, failed] = [unit[0] + browser[0], unit[1] + browser[1]];
console.log(`${passed} passed, ${failed} failed`);
if (passed + failed === 0) console.log(`No test belongs to "${name}".`);
// Without a single counted pass the run fails even when its steps ended well, so a mistyped name
// can't look like success.
process.exit(fine && passed > 0 ? 0 : 1);
