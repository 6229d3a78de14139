/** Projects as files: a ZIP archive whose "project.json" says which editor it belongs to. */
import { pickFiles } from './files-in';
import { type Row, table } from './table';
import { showToast } from './toast';
import { openZip, type ZipArchive } from './unzip';

/** The id is what the file's `format` says: "velmoran-project". */
export interface ProjectFormat extends Row {
  /** Opens it as the current project of its editor and tells the user how it went. */
  open(archive: ZipArchive, manifest: Readonly<Record<string, unknown>>): Promise<void>;
}

export const projectFormats = table<ProjectFormat>('projectFormats');

const MANIFEST = 'project.json';
/** Many times what the longest project says of itself. Larger texts would stop the page, or end it. */
const LONGEST_MANIFEST = 256 * 1024 * 1024;

const IN_FOLDER = /^[^/]+\/(?=project\.json$)/;

/** The archive of a project file; `null` for any other file. Unpacked and packed again, all of it may lie in a folder. */
export async function isProjectZip(file: File): Promise<ZipArchive | null> {
  if (!/\.zip$/i.test(file.name) && file.type !== 'application/zip') return null;
  try {
    const archive = await openZip(file);
    if (archive.names.includes(MANIFEST)) return archive;
    const [folder] = archive.names.flatMap((name) => IN_FOLDER.exec(name)?.[0] ?? []);
    if (!folder) return null;
    const inside = archive.names.filter((name) => name.startsWith(folder));
    return {
      names: inside.map((name) => name.slice(folder.length)),
      get: (name, most) => archive.get(folder + name, most),
    };
  } catch {
    return null;
  }
}

/** Opens the project in the editor that knows its format; false when none does. */
export async function openProjectArchive(archive: ZipArchive): Promise<boolean> {
  let manifest: unknown;
  try {
    manifest = JSON.parse((await (await archive.get(MANIFEST, LONGEST_MANIFEST))?.text()) ?? '');
  } catch {
    return false;
  }
  if (typeof manifest !== 'object' || manifest === null || !('format' in manifest)) return false;
  const format = projectFormats.find(String(manifest.format));
  await format?.open(archive, manifest as Record<string, unknown>);
  return format !== undefined;
}

/** Opens a file as a project when it is one; false when it is something else. */
export async function openProjectFile(file: File): Promise<boolean> {
  const archive = await isProjectZip(file);
  return archive !== null && openProjectArchive(archive);
}

export async function pickProjectFile(): Promise<void> {
  const [file] = await pickFiles({ accept: '.zip,application/zip', multiple: false });
  if (file && !(await openProjectFile(file))) showToast("That isn't a Velmoran project file.", 'warn');
}
