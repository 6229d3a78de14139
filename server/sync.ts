/**
 * Designs that several devices or people share. Whoever knows the code of a space reads and changes all in it:
 * "list", "p/<design>" for a design and "b/<design>/<bitmap>" for its pictures, clips and music, all below
 * "/api/sync/<code>/".
 */
import { mkdir, open, readdir, rename, rm, stat, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { arrived, TooLong } from './arrivals';
import { inThread } from './long-work';
import { damaged, sizeOf } from './records';
import { json, refusal, type Service, type ServiceContext } from './service';
import { syncSpace } from './settings';
import { fileOnDisk } from './static-files';
import { sendFile } from './stock';
import { DESIGN_ID as ID, type StoredDesign } from './stored-design';
import { HOUR_MS, limitRate } from './visitors';

const CODE = /^[a-z\d]{20,40}$/;
const TYPE = /^[a-z]+\/[\w.+-]{1,60}$/;
const OTHER_TYPE = 'application/octet-stream';

const DESIGN = 'design.json';
/** Undoing brings pictures back, so those that a design no longer shows stay for a while. Their time says since when. */
const UNUSED_STAYS_MS = 24 * 3_600_000;

/** New codes: a class has one for each pupil, or several. */
const mayBegin = limitRate(300, HOUR_MS);
/** Twice what people can edit together; pictures and clips come by themselves. */
const LONGEST_DESIGN = 32_000_000;

const gone = () => refusal('gone', 404);
const full = () => refusal('full', 507);
const refused = () => refusal('request', 400);

const namesIn = (folder: string): Promise<string[]> => readdir(folder).catch(() => []);

async function usedBytes(space: string): Promise<number> {
  const found = await readdir(space, { recursive: true, withFileTypes: true }).catch(() => []);
  const files = found.filter((entry) => entry.isFile());
  const sizes = await Promise.all(files.map((file) => sizeOf(join(file.parentPath, file.name))));
  return sizes.reduce((sum, size) => sum + size, 0);
}

/** The type of a bitmap stands behind its id. */
const idOf = (name: string) => name.split('~')[0]!;
const bitmapName = (id: string, type: string) => `${id}~${type.replace('/', '~')}`;

async function findBitmap(folder: string, id: string) {
  const name = (await namesIn(folder)).find((one) => idOf(one) === id);
  return name ? { file: join(folder, name), type: name.split('~').slice(1).join('/') } : null;
}

/** `null` when there is none, or a damaged one. */
async function storedDesign(file: string): Promise<StoredDesign | null> {
  if ((await sizeOf(file)) === 0) return null;
  return (await inThread('readStoredDesign', [file]).catch(() => null)) ?? damaged(file);
}

async function list(space: string): Promise<Response> {
  const items: object[] = [];
  for (const id of (await namesIn(space)).filter((name) => ID.test(name))) {
    // One after the other: what others save meanwhile is read in between.
    const design = await storedDesign(join(space, id, DESIGN));
    if (!design) continue;
    const { bm: _, ...about } = design;
    items.push({ id, ...about });
  }
  return json({ items });
}

async function forgetUnused(
  folder: string,
  before: ReadonlySet<string>,
  now: ReadonlySet<string>,
): Promise<void> {
  const time = new Date();
  for (const name of await namesIn(folder)) {
    if (now.has(idOf(name))) continue;
    const file = join(folder, name);
    if (before.has(idOf(name))) await utimes(file, time, time).catch(() => {});
    const { mtimeMs } = await stat(file).catch(() => ({ mtimeMs: time.getTime() }));
    if (time.getTime() - mtimeMs > UNUSED_STAYS_MS) await rm(file, { force: true });
  }
}

/** Where something goes: the folder of its code, and the server's disk. */
interface Place {
  readonly space: string;
  readonly disk: ServiceContext['space'];
}

/** Keeps a file that a request brings, once it is whole and `look` has nothing against it, when there is room for it. */
async function keep(
  request: Request,
  { space, disk }: Place,
  file: string,
  before: string | null,
  { most, look }: { most?: number; look?: (fresh: string) => Promise<void> } = {},
): Promise<boolean> {
  // It comes to lie beside the designs first, where nobody looks for one.
  const isKept = await arrived(request, { folder: space, space: disk, most }, async (arrival) => {
    await look?.(arrival.file);
    const freed = before ? await sizeOf(before) : 0;
    if ((await usedBytes(space)) - freed > syncSpace()) return false;
    await mkdir(join(file, '..'), { recursive: true });
    await rename(arrival.file, file);
    arrival.kept = arrival.size - freed;
    if (before && before !== file) await rm(before, { force: true });
    return true;
  });
  return isKept ?? false;
}

class NoDesign extends Error {}

async function putDesign(request: Request, place: Place, id: string): Promise<Response> {
  const { space } = place;
  const bitmaps = join(space, id, 'bitmaps');
  const file = join(space, id, DESIGN);
  let shown: readonly string[] = [];
  try {
    const look = async (fresh: string) => {
      const design = await inThread('readStoredDesign', [fresh]);
      if (!design) throw new NoDesign();
      shown = design.bm;
      await forgetUnused(bitmaps, new Set((await storedDesign(file))?.bm), new Set(shown));
    };
    if (!(await keep(request, place, file, file, { most: LONGEST_DESIGN, look }))) return full();
  } catch (error) {
    if (error instanceof NoDesign || error instanceof TooLong) return refused();
    throw error;
  }
  const there = new Set((await namesIn(bitmaps)).map(idOf));
  return json({ need: shown.filter((one) => !there.has(one)) });
}

async function putBitmap(request: Request, place: Place, design: string, id: string): Promise<Response> {
  const folder = join(place.space, design, 'bitmaps');
  const asked = request.headers.get('Content-Type') ?? '';
  const file = join(folder, bitmapName(id, TYPE.test(asked) ? asked : OTHER_TYPE));
  const before = (await findBitmap(folder, id))?.file ?? null;
  return (await keep(request, place, file, before)) ? json({}) : full();
}

export const sync: Service = {
  path: '/api/sync',
  // One file of a design; a clip is the largest.
  limit: 1_000_000_000,
  async answer(request, { folder, space: disk, visitor }) {
    const [, , , code = '', part = '', id = '', bitmap = '', ...more] = new URL(request.url).pathname.split(
      '/',
    );
    if (!CODE.test(code) || more.length > 0) return refused();
    const space = join(folder, code);
    const { method } = request;
    const place = { space, disk };
    if (part === 'list' && !id && method === 'GET') return list(space);
    if (!ID.test(id)) return refused();
    if (method === 'PUT' && !(await stat(space).catch(() => null))) {
      if (!mayBegin(visitor)) return refusal('slow', 429);
      await mkdir(space, { recursive: true });
    }

    if (part === 'p' && !bitmap) {
      if (method === 'PUT') return putDesign(request, place, id);
      if (method === 'DELETE') {
        await rm(join(space, id), { recursive: true, force: true });
        return json({});
      }
      if (method !== 'GET') return new Response(null, { status: 405 });
      const design = await open(join(space, id, DESIGN)).catch(() => null);
      if (!design) return gone();
      // No faster than the page takes it, and to the end of this one, whatever is saved meanwhile.
      const text = Readable.toWeb(design.createReadStream()) as unknown as BodyInit;
      return new Response(text, { headers: { 'Content-Type': 'application/json' } });
    }
    if (part !== 'b' || !ID.test(bitmap)) return refused();
    if (method === 'PUT') return putBitmap(request, place, id, bitmap);
    if (method !== 'GET') return new Response(null, { status: 405 });
    const found = await findBitmap(join(space, id, 'bitmaps'), bitmap);
    const file = found && (await fileOnDisk(found.file));
    if (!file) return gone();
    const answer = sendFile(file, request);
    answer.headers.set('Content-Type', found.type);
    return answer;
  },
};
