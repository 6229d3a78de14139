/** Keeps the editor's error reports, one JSON line each. */
import { join } from 'node:path';
import * as v from 'valibot';
import { addNewestLine } from './lines';
import { readJson, type Service } from './service';

const MOST_BYTES = 20_000_000;

/**
 * All five texts are required, though they may be empty. `v.object` leaves out keys that aren't
 * named here, so nothing else that was sent gets into the file.
 */
const Report = v.object({
  m: v.pipe(v.string(), v.maxLength(300)),
  w: v.pipe(v.string(), v.maxLength(160)),
  t: v.pipe(v.string(), v.maxLength(40)),
  br: v.pipe(v.string(), v.maxLength(40)),
  v: v.pipe(v.string(), v.maxLength(40)),
});

export const errorReports: Service = {
  path: '/api/err',
  limit: 8_000,
  async answer(request, { folder }) {
    if (request.method !== 'POST') return new Response(null, { status: 405 });
    // The check comes before anything is written: a text of 301 characters in `m` gives 400 and
    // adds no line.
    const report = v.safeParse(Report, await readJson(request));
    if (!report.success) return new Response(null, { status: 400 });
    await addNewestLine(join(folder, 'reports.jsonl'), report.output, MOST_BYTES);
    return new Response(null, { status: 204 });
  },
};
