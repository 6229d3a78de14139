/** ZIP archives as page scripts have them: bytes in, and bytes out. */
import { isProjectZip, openProjectArchive, openZip, type ZipArchive } from '../../../shell';

interface ScriptArchive {
  readonly names: readonly string[];
  get(name: string): Promise<Uint8Array | null>;
}

const opened = new WeakMap<ScriptArchive, ZipArchive>();

function forScript(archive: ZipArchive): ScriptArchive {
  const given: ScriptArchive = {
    names: archive.names,
    async get(name) {
      const data = await archive.get(name);
      return data && new Uint8Array(await data.arrayBuffer());
    },
  };
  opened.set(given, archive);
  return given;
}

export const unzip = async (data: Blob | Uint8Array) => forScript(await openZip(data));

export async function projectZip(file: File): Promise<ScriptArchive | false> {
  const archive = await isProjectZip(file);
  return archive !== null && forScript(archive);
}

/** Takes what these two give, whichever editor the project belongs to. */
export async function importProject(given: ScriptArchive): Promise<boolean> {
  const archive = opened.get(given);
  return archive !== undefined && openProjectArchive(archive);
}
