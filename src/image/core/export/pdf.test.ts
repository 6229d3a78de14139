/*
 * Writes a PDF of two pages and follows its table of offsets back to the objects, so a miscounted
 * byte shows.
 */
import { expect, test } from 'vitest';
import { imPdfPages } from './pdf';

test('the table at the end of a PDF leads to each of its objects, whatever the pictures hold', async () => {
  const page = { iw: 4, ih: 3, pw: 595, ph: 842 };
  const pages = [
    { ...page, jpg: new Uint8Array([0xff, 0xd8, 10, 13, 200]) },
    { ...page, jpg: new Blob(['endobj ÿ']) },
  ];
  // In latin1 each byte is one character, so positions in the string are byte offsets.
  const file = Buffer.from(await imPdfPages(pages).arrayBuffer()).toString('latin1');
  const table = Number(/startxref\n(\d+)\n%%EOF$/.exec(file)![1]);
  const [head, ...offsets] = file.slice(table).matchAll(/^(\d{10}) \d{5} [fn] $/gm);
  expect(file.slice(table)).toMatch(/^xref\n0 9\n/);
  expect(head![0]).toBe('0000000000 65535 f ');
  const found = offsets.map(([, offset]) => /^\d+ 0 obj\n/.exec(file.slice(Number(offset)))?.[0]);
  expect(found).toEqual([1, 2, 3, 4, 5, 6, 7, 8].map((n) => `${n} 0 obj\n`));
  expect(file).toContain('/Kids [3 0 R 6 0 R] /Count 2');
  // "ÿ" takes two bytes in UTF-8, hence 9 and not 8.
  expect(file).toContain('/Length 9 >>\nstream\nendobj Ã¿\nendstream');
});
