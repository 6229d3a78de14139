/** Keeps the editor's error reports, one JSON line each. */
import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import type { Service } from './service';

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
    const report = v.safeParse(Report, await request.json().catch(() => null));
    if (!report.success) return new Response(null, { status: 400 });
    await appendFile(
      join(folder, 'reports.jsonl'),
      `${JSON.stringify({ at: Date.now(), ...report.output })}\n`,
    );
    return new Response(null, { status: 204 });
  },
};
