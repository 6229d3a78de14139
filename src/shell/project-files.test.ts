/*
 * Packs small archives in memory and checks which of them count as projects, and under what names
 * their entries are found.
 */
import { expect, test } from 'vitest';
import { isProjectZip } from './project-files';
import { zipMany } from './zip';

const packed = async (...names: string[]) =>
  new File([await zipMany(names.map((name) => ({ name, data: new Blob([name]) })))], 'My video.zip');

test('a project that was unpacked and packed again as a folder is still one', async () => {
  const archive = await isProjectZip(
    await packed('__MACOSX/My video/._project.json', 'My video/media/1-a.mp4', 'My video/project.json'),
  );
  expect(archive?.names).toEqual(['media/1-a.mp4', 'project.json']);
  expect(await (await archive?.get('media/1-a.mp4'))?.text()).toBe('My video/media/1-a.mp4');
  expect(await isProjectZip(await packed('notes/project.json.txt'))).toBeNull();
});
