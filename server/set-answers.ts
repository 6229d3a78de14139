/** Answers that somebody has put into a service's folder, for tests and for trying things out. */
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { mimeOf } from './mime';
import { json } from './service';

const Answer = v.object({
  /** Only for requests that hold this text. */
  when: v.optional(v.string(), ''),
  status: v.optional(v.number(), 200),
  /** A text goes out as it is: an answer may also be broken. */
  body: v.optional(v.unknown()),
  /** In place of a body: the name of a file in the same folder, a picture say. */
  file: v.optional(v.pipe(v.string(), v.regex(/^[\w-]+\.\w+$/))),
});

export const setAnswersIn = async (folder: string): Promise<string[]> =>
  (await readdir(folder)).filter((file) => file.endsWith('.json')).sort();

/** The answer out of the first ".json" file that suits the request; `null` when there is none. */
export async function setAnswer(folder: string, asked: object): Promise<Response | null> {
  const text = JSON.stringify(asked);
  for (const name of await setAnswersIn(folder)) {
    const { when, status, body, file } = v.parse(
      Answer,
      JSON.parse(await readFile(join(folder, name), 'utf8')),
    );
    if (!text.includes(when)) continue;
    if (file) {
      return new Response(await readFile(join(folder, file)), {
        status,
        headers: { 'Content-Type': mimeOf(file) },
      });
    }
    return typeof body === 'string' ? new Response(body, { status }) : json(body, status);
  }
  return null;
}
