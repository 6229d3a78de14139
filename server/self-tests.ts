/** Reports of the editor's self-test, one JSON line each. */
import { join } from 'node:path';
import * as v from 'valibot';
import { addNewestLine } from './lines';
import { readJson, type Service } from './service';
import { HOUR_MS, limitRate } from './visitors';

const text = (most: number) => v.pipe(v.string(), v.maxLength(most));

/**
 * `ok` may be true, false, null or absent, and an absent `detail` becomes empty text. The count of
 * names in `has` needs a check of its own, since a record has no greatest length.
 */
const Report = v.object({
  ua: text(600),
  has: v.pipe(
    v.record(text(40), v.boolean()),
    v.check((has) => Object.keys(has).length <= 40),
  ),
  results: v.pipe(
    v.array(v.object({ ok: v.nullish(v.boolean()), name: text(200), detail: v.optional(text(300), '') })),
    v.maxLength(100),
  ),
});

const MOST_BYTES = 20_000_000;
const maySend = limitRate(200, HOUR_MS);

export const selfTests: Service = {
  path: '/api/selftest',
  limit: 60_000,
  // The shape is checked before the rate, so a malformed report gets 400 and uses up none of the
  // visitor's 200 an hour. What is written is the parsed output, without fields that the shape
  // doesn't name.
  async answer(request, { folder, visitor }) {
    if (request.method !== 'POST') return new Response(null, { status: 405 });
    const report = v.safeParse(Report, await readJson(request));
    if (!report.success) return new Response(null, { status: 400 });
    if (!maySend(visitor)) return new Response(null, { status: 429 });
    await addNewestLine(join(folder, 'reports.jsonl'), report.output, MOST_BYTES);
    return new Response(null, { status: 204 });
  },
};
