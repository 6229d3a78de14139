import { execFile } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, expect, test } from 'vitest';
import { ORIGIN } from '../settings';
import { packProgram } from './pack';

const folder = mkdtempSync(join(tmpdir(), 'velmoran-packed-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('the packed program opens its window, without a connection as well', async () => {
  const [site, program] = [join(folder, 'site'), join(folder, 'program')];
  mkdirSync(site);
  // Each file holds its own name, so the page text read later shows which file was served.
  for (const name of ['index.html', 'index.html.br']) writeFileSync(join(site, name), name);
  await packProgram({ site, version: '1.2.3' }, program);
  const { main } = JSON.parse(readFileSync(join(program, 'package.json'), 'utf8')) as { main: string };
  expect([main, existsSync(join(program, 'site/index.html.br'))]).toEqual(['main.cjs', false]);
  // Pages in a sandbox can load nothing else.
  const needed = readFileSync(join(program, 'preload.cjs'), 'utf8').matchAll(/\brequire\((.*?)\)/g);
  expect(new Set(Array.from(needed, ([, name]) => name))).toEqual(new Set(['"electron"']));

  const standIn = join(import.meta.dirname, 'stand-in');
  // Placed where Node resolves `electron` from the packed `main.cjs`, whose bundle leaves that
  // import unresolved.
  cpSync(join(standIn, 'electron.cjs'), join(program, 'node_modules/electron/index.js'));
  cpSync(join(standIn, 'start.cjs'), join(program, 'start.cjs'));
  const { stdout } = await promisify(execFile)(process.execPath, [join(program, 'start.cjs')]);
  // Only the last line is the report; anything printed before it is ignored.
  const { window, page, captured, messages } = JSON.parse(stdout.trim().split('\n').at(-1)!);
  expect([window.address, page, captured]).toEqual([`${ORIGIN}/`, 'index.html', null]);
  for (const file of [window.icon, window.webPreferences.preload])
    expect([file, existsSync(file)]).toEqual([file, true]);
  expect(messages).toEqual(['What do you want to record?', 'Updates only work in the installed app.']);
});
