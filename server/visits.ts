/** Visits, counted without knowing whose they are: one JSON line for each record that a page sends. */
import { join } from 'node:path';
import * as v from 'valibot';
import { addNewestLine } from './lines';
import { readJson, type Service } from './service';
import { HOUR_MS, limitRate } from './visitors';

const text = (most: number) => v.pipe(v.string(), v.maxLength(most));
const count = v.pipe(v.number(), v.minValue(0));
const flag = v.picklist([0, 1]);

const Visit = v.object({
  i: v.pipe(v.string(), v.regex(/^[a-z\d]{1,20}$/)),
  p: text(600),
  q: text(400),
  r: text(600),
  e: count,
  d: count,
  s: v.pipe(count, v.maxValue(100)),
  a: v.pipe(v.array(v.tuple([v.picklist(['out', 'play', 'search', 'form']), text(120)])), v.maxLength(30)),
  w: count,
  l: text(40),
  x: flag,
  b: flag,
  m: flag,
  g: flag,
});

/** A room's code lets anybody change what is in it. Pages of earlier versions may still send it. */
const withoutCodes = (address: string) => address.replace(/([?&]edit=)[^&#]*/g, '$1');

const MOST_BYTES = 50_000_000;
const maySend = limitRate(6000, HOUR_MS);

export const visits: Service = {
  path: '/api/v',
  limit: 12_000,
  async answer(request, { folder, visitor }) {
    if (request.method !== 'POST') return new Response(null, { status: 405 });
    const visit = v.safeParse(Visit, await readJson(request));
    if (!visit.success) return new Response(null, { status: 400 });
    if (!maySend(visitor)) return new Response(null, { status: 429 });
    const { q, r, ...more } = visit.output;
    const line = { ...more, q: withoutCodes(q), r: withoutCodes(r) };
    await addNewestLine(join(folder, 'visits.jsonl'), line, MOST_BYTES);
    return new Response(null, { status: 204 });
  },
};
