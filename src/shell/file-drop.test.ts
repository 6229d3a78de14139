// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { showBusy } from './busy';
import type { ViewKey } from './current-view';
import { installFileDrop, takerOfDrop } from './file-drop';
import { type FileTaker, fileTakers, isPicture, isVideo } from './files-in';
import { projectFormats } from './project-files';
import { table } from './table';
import { zipMany } from './zip';

const open = () => {};
/**
 * None of these has bytes or a type, so only the name can show what kind it is.
 */
const sound = new File([], 'a.wav');
const video = new File([], 'b.MP4');
const picture = new File([], 'c.heic');
const notes = new File([], 'd.mid');

test('the editor that shows takes dropped files; pictures and the start page choose the one that suits', () => {
  const takers = table<FileTaker>('takers');
  // `audio` suits everything, so it must be asked last. `mix` and `keys` suit nothing: they are
  // reached only as the view that shows or through `claims`.
  takers.add(
    { id: 'image', order: 1, suits: (files) => files.every(isPicture), open },
    { id: 'video', order: 2, suits: (files) => files.some(isVideo), open, keepsPictures: true },
    { id: 'mix', order: 3, suits: () => false, open, keepsPictures: true },
    { id: 'keys', order: 4, suits: () => false, claims: (file) => file === notes, open },
    { id: 'audio', order: 100, suits: () => true, open },
  );
  // A lone picture leaves `audio` for `image`, but stays in `mix`, which has `keepsPictures`; a
  // sound beside it keeps both in `audio`. `tuner` has no row and isn't `home`, so even a video
  // goes to `audio`. `keys` must claim every file, so notes with a sound stay in `mix`.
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

test('nothing is dropped into what a job is working on, and a project goes to its own editor', async () => {
  const taken = vi.fn();
  const opened = vi.fn();
  fileTakers.add({ id: 'audio', order: 1, suits: () => true, open: taken });
  projectFormats.add({ id: 'velmoran-mix-project', open: opened });
  installFileDrop();
  // A plain event will do, as the listener reads only `types` and `files`. Dispatch is
  // synchronous, so `defaultPrevented` is settled before any file is opened.
  const drop = (file: File) => {
    const event = new Event('drop', { cancelable: true });
    dispatchEvent(Object.assign(event, { dataTransfer: { types: ['Files'], files: [file] } }));
    // The browser would show the file in place of the program.
    expect(event.defaultPrevented).toBe(true);
  };
  // `dropFiles` looks for a job before its first `await`, so closing the job right after the drop
  // can't let the sound through.
  const job = showBusy('Exporting');
  drop(sound);
  job.close();
  const manifest = JSON.stringify({ format: 'velmoran-mix-project' });
  drop(new File([await zipMany([{ name: 'project.json', data: new Blob([manifest]) }])], 'Demo.zip'));
  await vi.waitFor(() => expect(opened).toHaveBeenCalledOnce());
  expect(taken).not.toHaveBeenCalled();
  // The same sound is now taken, so it was the job that turned it away before. The wait is needed
  // because `openProjectFile` is awaited first.
  drop(sound);
  await vi.waitFor(() => expect(taken).toHaveBeenCalledOnce());
});
