/** `npm test`: everything side by side, the browser tests as soon as the site is built. */
import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';

interface Step {
  name: string;
  command: string;
}

const CHECKS: readonly Step[] = [
  { name: 'types', command: 'tsc' },
  { name: 'lint', command: 'biome check --error-on-warnings .' },
  { name: 'floors', command: 'tsx scripts/check-floors.ts' },
  {
    name: 'unit tests',
    command: 'vitest run --reporter=default --reporter=json --outputFile.json=test-results/unit.json',
  },
];
const BUILD: Step = { name: 'build', command: 'vite build --logLevel warn' };
const BROWSER_TESTS: Step = { name: 'browser tests', command: 'playwright test' };

/** Runs a step and shows what it says only when it fails. */
function run({ name, command }: Step): Promise<boolean> {
  const began = Date.now();
  return new Promise((resolve) => {
    const child = spawn(`npx --no-install ${command}`, { shell: true, stdio: ['ignore', 'pipe', 'pipe'] });
    let said = '';
    child.stdout.on('data', (text) => (said += text));
    child.stderr.on('data', (text) => (said += text));
    child.on('close', (status) => {
      const seconds = ((Date.now() - began) / 1000).toFixed(1);
      console.log(`${status === 0 ? '✓' : '✗'} ${name} (${seconds} s)`);
      if (status !== 0) console.log(said);
      resolve(status === 0);
    });
  });
}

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
const inBrowser = run(BUILD).then((built) => built && run(BROWSER_TESTS));
const fine = (await Promise.all([...CHECKS.map(run), inBrowser])).every(Boolean);

const unit = count('test-results/unit.json', (report: { numPassedTests: number; numFailedTests: number }) => [
  report.numPassedTests,
  report.numFailedTests,
]);
const browser = count(
  'test-results/browser.json',
  ({ stats }: { stats: { expected: number; unexpected: number } }) => [stats.expected, stats.unexpected],
);
console.log(`${unit[0] + browser[0]} passed, ${unit[1] + browser[1]} failed`);
process.exit(fine ? 0 : 1);
