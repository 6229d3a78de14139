/*
 * Builds small archives in memory, with fflate and with `zipMany`, and reads them back through
 * `openZip`. For the refusals, bytes are cut off or header numbers overwritten in place.
 */
import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { openZip } from './unzip';
import { zipMany } from './zip';

const bytes = (text: string) => new TextEncoder().encode(text);

test('archives of other programs and our own are read', async () => {
  // Level 9 gives a deflated entry and level 0 a stored one, so both ways through `read` are
  // taken.
  const packed = zipSync({
    'a.txt': [bytes('packed '.repeat(50)), { level: 9 }],
    'b/ü.txt': [bytes('plain'), { level: 0 }],
  });
  const archive = await openZip(packed);
  expect(archive.names).toEqual(['a.txt', 'b/ü.txt']);
  expect(await (await archive.get('a.txt'))?.text()).toBe('packed '.repeat(50));
  expect(await archive.get('c')).toBeNull();
  const own = await openZip(await zipMany([{ name: 'x', data: bytes('own') }]));
  expect(await (await own.get('x'))?.text()).toBe('own');
});

test('what is no archive, was cut short or unpacks to more than it says is refused', async () => {
  const packed = zipSync({ 'a.txt': [bytes('x'.repeat(5000)), { level: 9 }] });
  const noise = crypto.getRandomValues(new Uint8Array(900));
  await expect(openZip(bytes('nothing'))).rejects.toThrow('zip');
  // The end record is still whole, but the start it states now lies 20 bytes too far, where no
  // directory line begins.
  await expect(openZip(packed.slice(20))).rejects.toThrow('zip');
  const end = packed.length - 22;
  const directory = new DataView(packed.buffer).getUint32(end + 16, true);
  // States 100 bytes for an entry of 5000. Opening still succeeds; `get` fails once more than 100
  // have come out.
  new DataView(packed.buffer).setUint32(directory + 24, 100, true);
  await expect((await openZip(packed)).get('a.txt')).rejects.toThrow('zip');
  // Two entries with the same data: a few more such lines would fill any disk.
  const twins = zipSync({ 'a.txt': [noise, { level: 0 }], 'b.txt': [noise, { level: 0 }] });
  const lines = new DataView(twins.buffer);
  const first = lines.getUint32(twins.length - 22 + 16, true);
  // The packed sizes now add up to 1400 + 900 = 2300, more than the file of about 2000 bytes, so
  // opening itself fails.
  lines.setUint32(first + 20, noise.length + 500, true);
  await expect(openZip(twins)).rejects.toThrow('zip');
});
