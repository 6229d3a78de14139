import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { crc32, zipMany, zipOne } from './zip';

const bytes = (text: string) => new TextEncoder().encode(text);

test('unzip finds the archive sound, names in any script and none twice', async () => {
  expect(crc32(bytes('123456789'))).toBe(0xcbf43926);
  const archive = await zipMany([
    { name: 'Stems/Gesang é.txt', data: bytes('one') },
    { name: 'song.tar.gz', data: new Blob(['two']) },
    { name: 'song.tar.gz', data: bytes('three') },
    { name: 'empty', data: new Uint8Array() },
    { name: 'empty', data: new Uint8Array() },
  ]);
  const folder = mkdtempSync(join(tmpdir(), 'zip-'));
  try {
    const file = join(folder, 'a.zip');
    writeFileSync(file, Buffer.from(await archive.arrayBuffer()));
    execFileSync('unzip', ['-tqq', file]);
    const names = execFileSync('unzip', ['-Z1', file], {
      encoding: 'utf8',
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
    });
    expect(names.trim().split('\n')).toEqual([
      'Stems/Gesang é.txt',
      'song.tar.gz',
      'song.tar (2).gz',
      'empty',
      'empty (2)',
    ]);
    expect(execFileSync('unzip', ['-p', file, 'song.tar (2).gz'], { encoding: 'utf8' })).toBe('three');
  } finally {
    rmSync(folder, { recursive: true });
  }
  expect((await zipMany([])).size).toBe(22);
});

test('what the format can’t hold is refused before anything is read', async () => {
  const huge = Object.defineProperties(new Blob(), {
    size: { value: 0xffffffff },
    slice: { value: () => expect.fail('was read') },
  }) as Blob;
  await expect(zipOne('a', huge)).rejects.toThrow('too_large');
  const many = Array.from({ length: 65_535 }, (_, i) => ({ name: String(i), data: new Uint8Array() }));
  await expect(zipMany(many)).rejects.toThrow('too_large');
});
