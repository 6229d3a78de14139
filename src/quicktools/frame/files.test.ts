import { expect, test } from 'vitest';
import { fileBaseName, fileExt, sizeText } from './files';

test.each([
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1536, '2 KB'],
  [5_000_000, '4.8 MB'],
  [10_485_759, '10.0 MB'],
  [10_485_760, '10 MB'],
  [20 * 1024 ** 2, '20 MB'],
])('%i bytes read "%s"', (bytes, text) => {
  expect(sizeText(bytes)).toBe(text);
});

test.each([
  ['Holiday film.MOV', 'Holiday film', 'mov'],
  ['a:b?.mov', 'ab', 'mov'],
  ['.mov', 'file', 'mov'],
  ['photo.v2.JPEG', 'photo.v2', 'jpg'],
])('%s', (name, base, ending) => {
  expect([fileBaseName({ name }), fileExt({ name })]).toEqual([base, ending]);
});
