/** The form by which people share their work: each field is checked, and each file read to its end. */
import { readFile } from 'node:fs/promises';
import * as v from 'valibot';
import { visible } from '../src/base/visible';
import {
  LARGEST,
  type Meta,
  Refused,
  readPreview,
  readThumb,
  readWork,
  SHARED,
  type Shared,
} from './shared-work';
import { refusedName, refusedText } from './words';

/**
 * The messages given here are codes for the page: readForm stops at the first issue and hands on
 * its message, so the order of the fields decides which fault is told. A title is trimmed before
 * it is measured, so blanks don't help it to two characters. Tags are measured as sent, then
 * split: "Sky, sky,,Sea" becomes "sky" and "sea".
 */
const Form = v.object({
  kind: v.picklist(SHARED, 'kind'),
  title: v.pipe(v.string('title'), v.trim(), v.minLength(2, 'title'), v.maxLength(60, 'title')),
  desc: v.pipe(v.string('bad'), v.trim(), v.maxLength(300, 'bad')),
  tags: v.pipe(
    v.string('bad'),
    v.maxLength(120, 'bad'),
    v.transform((text) => [
      ...new Set(
        text
          .toLowerCase()
          .split(',')
          .map((tag) => tag.trim())
          .filter(Boolean),
      ),
    ]),
  ),
  author: v.pipe(v.string('bad'), v.transform(visible), v.trim(), v.maxLength(24, 'name')),
  ok: v.literal('yes', 'licence'),
  file: v.pipe(
    v.instance(File, 'file'),
    v.check(({ size }) => size > 0, 'file'),
  ),
  thumb: v.optional(v.pipe(v.instance(File, 'thumb'), v.maxSize(1_000_000, 'thumb'))),
  preview: v.optional(v.pipe(v.instance(File, 'preview'), v.maxSize(8_000_000, 'preview'))),
  dur: v.optional(v.string()),
  w: v.optional(v.string()),
  h: v.optional(v.string()),
});

/** So that a missing field is told by its own code. */
const NOTHING = { kind: '', title: '', desc: '', tags: '', author: '', ok: '', file: '' };

/** What each kind can't be shown without. */
const NEEDED: Partial<Record<Shared, 'thumb' | 'preview'>> = {
  design: 'thumb',
  look: 'thumb',
  beat: 'preview',
  melody: 'preview',
};

/** A code that the page knows, with the most bytes when a file is too large. */
interface FormRefusal {
  readonly refused: string;
  readonly max?: number;
}

export interface ReadForm {
  readonly about: Pick<v.InferOutput<typeof Form>, 'kind' | 'title' | 'desc' | 'tags' | 'author'>;
  readonly work: { meta: Meta; type: string; ending: string };
  readonly files: { file: Uint8Array; thumb?: Uint8Array; preview?: Uint8Array };
}

const bytesOf = async (file: File) => new Uint8Array(await file.arrayBuffer());

/**
 * Takes the Content-Type of the request, because the boundary between the fields stands in it, and
 * the path of the stored body. A Response made of both does the parsing.
 */
export async function readForm(type: string, formFile: string): Promise<ReadForm | FormRefusal> {
  const sent = new Response(await readFile(formFile), { headers: { 'Content-Type': type } });
  // A body that can't be parsed becomes null, which the schema refuses, so that it ends as a
  // refusal and not as an error.
  const fields = await sent.formData().catch(() => null);
  const read = v.safeParse(Form, fields && { ...NOTHING, ...Object.fromEntries(fields) }, { abortEarly: true });
  if (!read.success) {
    const code = read.issues[0].message;
    // Codes consist of small letters only. Sentences of valibot's own have blanks and capitals,
    // and become "bad".
    return { refused: /^[a-z]+$/.test(code) ? code : 'bad' };
  }
  const { author, desc, file, kind, preview, tags, thumb, title } = read.output;
  // Each by itself: together, they may say what none of them does.
  const refused = [title, desc, ...tags].map(refusedText).find(Boolean);
  if (refused) return { refused };
  if (author && (refusedName(author) || refusedText(author))) return { refused: 'name' };
  // The limit depends on the kind, so it is checked here and not in the schema, and before the
  // work is unpacked and read.
  if (file.size > LARGEST[kind]) return { refused: 'size', max: LARGEST[kind] };
  const needed = NEEDED[kind];
  // The missing field's name is the code: a beat without a preview is refused with "preview".
  if (needed && !read.output[needed]) return { refused: needed };

  try {
    const { bytes, ...work } = await readWork(kind, await bytesOf(file));
    // A thumb or preview is read whenever it was sent, even for a kind that doesn't need it.
    // Without one, its key is left out altogether.
    const files = {
      file: bytes,
      ...(thumb && { thumb: await readThumb(await bytesOf(thumb)) }),
      ...(preview && { preview: await readPreview(await bytesOf(preview)) }),
    };
    return { about: { kind, title, desc, tags, author }, work, files };
  } catch (error) {
    // Only these carry a code for the page. Any other error is the server's own trouble and goes
    // on to the caller.
    if (error instanceof Refused) return { refused: error.message };
    throw error;
  }
}
