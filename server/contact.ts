/**
 * Messages to the site's owner, one JSON line each in "messages.jsonl". A page with scripts sends JSON; without them its
 * form comes by itself, and the visitor is led back to the page.
 */
import { join } from 'node:path';
import * as v from 'valibot';
import { addLine } from './lines';
import { json, parseJson, type Service } from './service';
import { HOUR_MS, limitRate } from './visitors';

const text = (most: number) => v.optional(v.pipe(v.string(), v.maxLength(most)), '');
const needed = (most: number, why: string) =>
  v.pipe(v.optional(v.string(), ''), v.trim(), v.minLength(1, why), v.maxLength(most, 'That is too long.'));

/** What browsers take for one, with letters of all languages: some send them as they were typed. */
const EMAIL =
  /^[\p{L}\p{M}\p{N}.!#$%&'*+/=?^_`{|}~-]+@[\p{L}\p{N}](?:[\p{L}\p{M}\p{N}-]*[\p{L}\p{M}\p{N}])?(?:\.[\p{L}\p{N}](?:[\p{L}\p{M}\p{N}-]*[\p{L}\p{M}\p{N}])?)*$/u;

const Fields = {
  topic: v.optional(
    v.picklist(['Bug report', 'Feature request', 'Question', 'Something else']),
    'Something else',
  ),
  name: needed(100, 'Please tell us your name.'),
  email: v.pipe(
    needed(200, 'Please tell us your email address, so we can answer.'),
    v.regex(EMAIL, "That email address doesn't look right."),
  ),
  message: needed(5000, 'Please write a message.'),
  /** People don't see this field. Some browsers fill it all the same, so it only marks a message. */
  website: text(500),
  t: v.optional(v.union([v.string(), v.number()]), ''),
  page: text(600),
  device: text(600),
};
const Message = v.object(Fields, "That message can't be read.");

const MOST_BYTES = 50_000_000;
const maySend = limitRate(60, HOUR_MS);

async function keep(given: unknown, folder: string, visitor: string): Promise<string | null> {
  const message = v.safeParse(Message, given);
  if (!message.success) return message.issues[0].message;
  if (!maySend(visitor)) return 'Too many messages came from here. Try again in an hour.';
  const { website, ...told } = message.output;
  const line = { ...told, ...(website && { suspicious: true, website }) };
  const isKept = await addLine(join(folder, 'messages.jsonl'), line, MOST_BYTES);
  return isKept ? null : 'Our letterbox is full. Please try again in a few days.';
}

export const contact: Service = {
  path: '/api/contact',
  limit: 40_000,
  async answer(request, { folder, visitor }) {
    if (request.method !== 'POST') return new Response(null, { status: 405 });
    const isForm = request.headers.get('Content-Type')?.startsWith('application/x-www-form-urlencoded');
    const sent = await request.text();
    const given = isForm ? Object.fromEntries(new URLSearchParams(sent)) : parseJson(sent);
    const error = await keep(given, folder, visitor);
    if (!isForm) return error ? json({ ok: false, error }, 400) : json({ ok: true });
    // The fragment shows what happened, without scripts.
    const back = error ? '/contact?error#failed' : '/contact?sent#sent';
    return new Response(null, { status: 303, headers: { Location: back } });
  },
};
