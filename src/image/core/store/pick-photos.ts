import { pickFiles } from '../../../shell';
import { imOpenFiles } from '../operations';
import { designFiles } from '../tables/files';

/** Asks for pictures, and for whatever else becomes a design or a layer. */
export async function pickPhotos(): Promise<void> {
  const accept = designFiles.rows().flatMap((kind) => kind.accept ?? []);
  const files = await pickFiles({ accept: accept.join() });
  if (files.length > 0) await imOpenFiles(files);
}
