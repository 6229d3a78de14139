import { expect, test } from 'vitest';
import type { ViewKey } from './current-view';
import { takerOfDrop } from './file-drop';
import { type FileTaker, isPicture, isVideo } from './files-in';
import { table } from './table';

const open = () => {};
const sound = new File([], 'a.wav');
const video = new File([], 'b.MP4');
const picture = new File([], 'c.heic');
const notes = new File([], 'd.mid');

test('the editor that shows takes dropped files; pictures and the start page choose the one that suits', () => {
  const takers = table<FileTaker>('takers');
  takers.add(
    { id: 'image', order: 1, suits: (files) => files.every(isPicture), open },
    { id: 'video', order: 2, suits: (files) => files.some(isVideo), open, keepsPictures: true },
    { id: 'mix', order: 3, suits: () => false, open, keepsPictures: true },
    { id: 'keys', order: 4, suits: () => false, claims: (file) => file === notes, open },
    { id: 'audio', order: 100, suits: () => true, open },
  );
  const cases: [ViewKey, File[], ViewKey][] = [
    ['home', [sound, sound], 'audio'],
    ['home', [sound, video], 'video'],
    ['home', [picture], 'image'],
    ['audio', [video], 'audio'],
    ['audio', [picture], 'image'],
    ['audio', [picture, sound], 'audio'],
    ['mix', [sound], 'mix'],
    ['mix', [picture], 'mix'],
    ['video', [picture], 'video'],
    ['tuner', [video], 'audio'],
    ['mix', [notes], 'keys'],
    ['mix', [notes, sound], 'mix'],
  ];
  for (const [view, files, taker] of cases) {
    expect(takerOfDrop(files, view, takers)?.id, `${files.map(({ name }) => name)} on ${view}`).toBe(taker);
  }
});
