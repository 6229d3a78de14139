/** Many small reads of a large file, out of few large ones. */

/** How much is read at once where the caller doesn't know better. */
const WINDOW = 4 * 1024 * 1024;

export class FileWindowReader {
  private offset = 0;
  private bytes = new Uint8Array();

  constructor(readonly file: Blob) {}

  /** The bytes of a range; fewer at the end of the file. When they aren't at hand, `ahead` bytes are read at once. */
  async get(offset: number, length: number, ahead: () => number = () => WINDOW): Promise<Uint8Array> {
    const end = Math.max(offset, Math.min(offset + length, this.file.size));
    if (offset < this.offset || end > this.offset + this.bytes.length) {
      const read = this.file.slice(offset, offset + Math.max(length, ahead()));
      this.bytes = new Uint8Array(await read.arrayBuffer());
      this.offset = offset;
    }
    return this.bytes.subarray(offset - this.offset, end - this.offset);
  }
}
