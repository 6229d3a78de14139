/** Builds the site when something it is made of has changed since. */
import { spawnSync } from 'node:child_process';
import { statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { FINISHED } from '../build/finished';

/**
 * The paths, like `dist/site` below, are relative to the working directory, so this has to run
 * from the project's root; a missing entry makes `statSync` throw.
 */
const SOURCES = ['src', 'public', 'build', 'index.html', 'vite.config.ts', 'package-lock.json'];

/**
 * A folder's own time counts too: removing a file moves it, while the files that stay keep theirs.
 */
async function lastChange(path: string): Promise<number> {
  const found = statSync(path);
  if (!found.isDirectory()) return found.mtimeMs;
  const inside = await readdir(path, { recursive: true });
  return Math.max(found.mtimeMs, ...inside.map((name) => statSync(join(path, name)).mtimeMs));
}

export async function needsBuild(): Promise<boolean> {
  const built = statSync(join('dist/site', FINISHED), { throwIfNoEntry: false });
  if (!built) return true;
  const changes = await Promise.all(SOURCES.map(lastChange));
  return Math.max(...changes) > built.mtimeMs;
}

export async function buildIfChanged(): Promise<void> {
  if (!(await needsBuild())) return;
  console.log('Building the editor…');
  const { status } = spawnSync('npm', ['run', '--silent', 'build'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  // The status is null when npm couldn't start or was ended by a signal, and that has to stop the
  // program as a failure too.
  if (status !== 0) process.exit(status ?? 1);
}
