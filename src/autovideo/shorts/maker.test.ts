/*
 * Checks that a file given to a row ends up in the row at the same position when a new list comes
 * before the file is opened.
 */
import { expect, test, vi } from 'vitest';
import { shortsFormat } from './formats';
import { ShortsMaker } from './maker';
import { takeIdea } from './rows-of-list';

// The file comes back unchanged but through a promise, so takeIdea runs before giveFile goes on.
vi.mock('./pictures', () => ({ showable: async (file: File) => file, filePicture: async () => null }));

test('own files stay in their rows when another list comes while they are opened', async () => {
  const maker = new ShortsMaker(shortsFormat('top5')!);
  const file = new File(['photo'], 'mine.heic');
  const opening = maker.giveFile(maker.state.rows[1]!, file);
  takeIdea(maker.format, maker.state, { title: 'Top 5 pets', items: [{ name: 'Cat' }, { name: 'Dog' }] });
  await opening;
  expect(maker.state.rows.map(({ name, file: own }) => [name, own])).toEqual([
    ['Cat', undefined],
    ['Dog', file],
    ['', undefined],
  ]);
});
