/** Projects as files, for another browser, another computer, or safe keeping: a ZIP archive with the sounds apart. */
import {
  arrive,
  cleanFileName,
  isCancel,
  Store,
  saveBlob,
  showToast,
  withBusy,
  yieldToEventLoop,
  type ZipArchive,
  type ZipEntry,
  zipMany,
} from '../../shell';
import { keptKind, type ProjectKindId, pjList, pjOpen, pjSaveNow } from './kinds';
import { PROJECT_VIEWS } from './outside';
import { packSounds, unpackSounds } from './packed-sounds';
import { soundsIn } from './sounds-in';

const LONGEST_NAME = 120;

export async function pjWriteFile(id: ProjectKindId, project: string): Promise<void> {
  const { kind, family, open } = keptKind(id);
  try {
    if (project === open.id) await pjSaveNow(id);
    // The editor has the newest state, also where the store has no more room, and long sound needn't be there twice.
    const isHere = project === open.id && !kind.empty();
    const record = isHere ? kind.snap() : await Store.get(family.key(project));
    const entry = (await pjList(id)).find((other) => other.id === project);
    if (!entry || !record) throw new Error('It has gone meanwhile.');
    const archive = await withBusy(
      'Packing project',
      async (_, signal) => {
        await yieldToEventLoop();
        const { data, sounds } = packSounds(kind.read(record));
        const manifest = { format: `velmoran-${id}-project`, version: 1, name: entry.name, data };
        const first: ZipEntry = { name: 'project.json', data: new Blob([JSON.stringify(manifest)]) };
        return zipMany([first, ...sounds], signal);
      },
      { cancellable: true },
    );
    await saveBlob(`${cleanFileName(entry.name) || 'Project'} (Velmoran ${kind.one}).zip`, archive);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't pack the project.", 'warn');
  }
}

/** Stores the project of a file as a new one and opens it. */
export async function pjReadFile(
  archive: ZipArchive,
  manifest: Readonly<Record<string, unknown>>,
): Promise<void> {
  const id = String(manifest['format']).split('-')[1] as ProjectKindId;
  try {
    // Its editor may not be loaded yet.
    await arrive(PROJECT_VIEWS[id]);
    const { kind, family } = keptKind(id);
    const project = await withBusy('Opening project', async () => {
      await yieldToEventLoop();
      const given = await unpackSounds(archive, manifest['data']);
      const read = kind.read(given);
      // What a damaged file has lost must not go unnoticed.
      if (soundsIn(read).length !== soundsIn(given).length) throw new Error('Some of its sound is damaged.');
      const own = typeof manifest['name'] === 'string' ? manifest['name'].trim().slice(0, LONGEST_NAME) : '';
      const isTaken = (await pjList(id)).some((entry) => entry.name === (own || 'Imported'));
      const name = `${own || 'Imported'}${isTaken ? ' (imported)' : ''}`;
      return family.add({ ...read, name }, { ...kind.info(read), name });
    });
    await pjOpen(id, project);
  } catch {
    showToast("Couldn't open that project file.", 'warn');
  }
}
