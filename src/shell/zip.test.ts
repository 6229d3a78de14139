import { execFileSync } from 'node:child_process';
import {
  closeSync,
  mkdtempSync,
  openAsBlob,
  openSync,
  readSync,
  rmSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { openZip } from './unzip';
import { crc32, zipMany } from './zip';

const bytes = (text: string) => new TextEncoder().encode(text);

test('unzip finds the archive sound, names in any script and none twice', async () => {
  // The well-known check value of CRC-32. Nine bytes take both paths: eight go through the tables
  // at once, the ninth through the loop for the rest.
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
  // With no entries only the end record remains: 4 bytes of signature and 18 of fields.
  expect((await zipMany([])).size).toBe(22);
});

/** Node's own blobs of files end at 4 GB. */
class LargeFile extends Blob {
  constructor(
    private readonly path: string,
    private readonly from: number,
    private readonly to: number,
  ) {
    super();
  }
  override get size() {
    return this.to - this.from;
  }
  /**
   * Both ends count from this slice's own start, so slices of slices add up: 10 to 20 of a slice
   * that begins at 100 reads from 110. An end beyond the slice is cut to it.
   */
  override slice(from = 0, to = this.size) {
    return new LargeFile(this.path, this.from + from, Math.min(this.to, this.from + to));
  }
  override async arrayBuffer() {
    const data = new Uint8Array(this.size);
    const file = openSync(this.path, 'r');
    readSync(file, data, 0, this.size, this.from);
    closeSync(file);
    return data.buffer;
  }
  override async text() {
    return new TextDecoder().decode(await this.arrayBuffer());
  }
}

test('beyond 4 GB and 65,534 entries other programs and we ourselves find everything', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'zip-'));
  try {
    // A file full of nothing, and an archive that is written around it, so that neither takes room on the disk.
    const length = 5_000_000_000;
    class Nothing {
      readonly size = length;
      /**
       * The pieces come back empty, so summing 5 GB costs nothing and the checksum stays 0. That
       * is why the entry is listed below but not unpacked.
       */
      readonly slice = () => ({ arrayBuffer: async () => new ArrayBuffer() });
      constructor(readonly parts: readonly (ArrayBuffer | Uint8Array | Nothing)[]) {}
    }
    // zipMany looks up Blob when it runs, both to recognise data and to build its result, so the
    // stub must be in place before the call. It also lets the test read the parts.
    vi.stubGlobal('Blob', Nothing);
    const entries = [
      { name: 'huge', data: new Nothing([]) as unknown as Blob },
      { name: 'last', data: bytes('end') },
    ];
    const { parts } = (await zipMany(entries)) as unknown as Nothing;
    vi.unstubAllGlobals();
    const path = join(folder, 'large.zip');
    const file = openSync(path, 'w');
    let at = 0;
    for (const part of parts) {
      // The huge part is skipped and only moves the position on, which leaves a hole that reads as
      // zeros.
      if (!(part instanceof Nothing)) writeSync(file, new Uint8Array(part), 0, part.byteLength, at);
      at += part instanceof Nothing ? length : part.byteLength;
    }
    closeSync(file);
    expect(execFileSync('unzip', ['-p', path, 'last'], { encoding: 'utf8' })).toBe('end');
    expect(execFileSync('unzip', ['-Zl', path, 'huge'], { encoding: 'utf8' })).toContain(String(length));
    const archive = await openZip(new LargeFile(path, 0, at));
    expect((await archive.get('huge'))?.size).toBe(length);
    expect(await (await archive.get('last'))?.text()).toBe('end');

    const many = Array.from({ length: 65_540 }, (_, i) => ({ name: String(i), data: new Uint8Array() }));
    const full = join(folder, 'many.zip');
    writeFileSync(full, Buffer.from(await (await zipMany(many)).arrayBuffer()));
    execFileSync('unzip', ['-tqq', full]);
    expect((await openZip(await openAsBlob(full))).names).toHaveLength(65_540);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
