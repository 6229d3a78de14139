/** `npm run bench [-- name …]`: measures speed side by side with the programs people would use instead. */
import { readdirSync } from 'node:fs';
import { buildIfChanged } from '../scripts/build';

export interface Bench {
  name: string;
  /** Prints its own lines; a ratio says more than a time. */
  run(): void | Promise<void>;
}

// Once, so that all of them measure the same program.
await buildIfChanged();

const asked = process.argv.slice(2);
for (const file of readdirSync(import.meta.dirname).sort()) {
  const name = file.replace(/\.ts$/, '');
  if (!file.endsWith('.ts') || name === 'run' || (asked.length > 0 && !asked.includes(name))) continue;
  const { default: bench } = (await import(`./${file}`)) as { default: Bench };
  console.log(`\n${bench.name}`);
  try {
    await bench.run();
  } catch (error) {
    const { code, path } = error as NodeJS.ErrnoException;
    if (code !== 'ENOENT' || !path || path.includes('/')) throw error;
    console.log(`  The rest needs "${path}", which isn't installed.`);
  }
}
