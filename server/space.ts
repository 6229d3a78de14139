/** One limit for all that visitors can fill on the disk. What is there stays when it is reached. */
import { readdir, rm, stat } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { diskSpace } from './settings';

/** The owner's own, and what the imitations of other services take. */
const NOT_COUNTED: ReadonlySet<string> = new Set(['media', 'google', 'tiktok']);
/** From that part of the limit on, it is measured anew, since what was replaced or deleted counts until then. */
const CLOSE = 0.8;
const MEASURED_AFTER_MS = 60_000;

async function filesIn(folder: string) {
  const found = await readdir(folder, { recursive: true, withFileTypes: true }).catch(() => []);
  const files = found.filter((entry) => entry.isFile()).map(({ parentPath, name }) => join(parentPath, name));
  const counted = files.filter((file) => !NOT_COUNTED.has(relative(folder, file).split(sep)[0]!));
  const sizes = await Promise.all(
    counted.map(async (file) => ({ file, about: await stat(file).catch(() => null) })),
  );
  return sizes.flatMap(({ file, about }) =>
    about ? [{ file, size: about.size, changed: about.mtimeMs }] : [],
  );
}

export class Space {
  private measuredAt = 0;
  /** Taken since then. */
  private taking = 0;

  private constructor(
    private readonly folder: string,
    private taken = 0,
  ) {}

  /** Also removes what was on its way when the server ended: nobody asks for it any more. */
  static async in(folder: string): Promise<Space> {
    const space = new Space(folder);
    const now = Date.now();
    for (const { file, changed } of await filesIn(folder)) {
      if (file.endsWith('.new') && changed < now) await rm(file, { force: true });
    }
    await space.measure();
    return space;
  }

  get used(): number {
    return this.taken;
  }

  /** Sets room aside for something that is to be written; false when there is none. */
  take(bytes: number): boolean {
    const isThere = this.has(bytes);
    if (!isThere) return false;
    this.taken += bytes;
    this.taking += bytes;
    return true;
  }

  has(bytes: number): boolean {
    const after = this.taken + bytes;
    const limit = diskSpace();
    if (after > CLOSE * limit && Date.now() - this.measuredAt > MEASURED_AFTER_MS) void this.measure();
    return after <= limit;
  }

  giveBack(bytes: number): void {
    this.taken = Math.max(0, this.taken - bytes);
  }

  private async measure(): Promise<void> {
    this.measuredAt = Date.now();
    this.taking = 0;
    const there = (await filesIn(this.folder)).reduce((sum, { size }) => sum + size, 0);
    // Files may have been looked at before they grew.
    this.taken = there + this.taking;
  }
}
