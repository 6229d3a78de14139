/** The boxes that make up the file itself. Only their headers are read: the media between them may be huge. */
import type { FileWindowReader } from '../packets/file-window';
import { type Box, BoxBytes, readHeader } from './boxes';

export interface FileBox extends Box {
  /** Where its header begins. */
  readonly offset: number;
}

/** Far more than any file has, so that a damaged one ends. */
const MOST_BOXES = 2_000_000;
/** A header and, most often, the whole of a small box after it. */
const AHEAD = () => 32 * 1024;

export async function* topLevelBoxes(reader: FileWindowReader): AsyncGenerator<FileBox> {
  const { size: fileSize } = reader.file;
  let offset = 0;
  for (let i = 0; i < MOST_BOXES && offset + 8 <= fileSize; i++) {
    const data = new BoxBytes(await reader.get(offset, 16, AHEAD));
    const header = readHeader(data, 0, fileSize - offset);
    if (!header) return;
    const end = Math.min(offset + header.size, fileSize);
    yield { type: header.type, offset, start: offset + header.length, end };
    offset += header.size;
  }
}
