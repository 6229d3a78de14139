/**
 * The site's way to TikTok, and TikTok itself behind it, for trying things out without an account: signing in, posts,
 * drafts, and the upload in parts. Nothing leaves this computer.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { append, newId, recordsIn, sizeOf } from './records';
import { json, type Service } from './service';

const PATH = '/api/tiktok';
/** The only hosts that a page may have its files passed on to. */
const UPLOAD_HOSTS: ReadonlySet<string> = new Set(['open-upload.tiktokapis.com']);
/**
 * Both posts and drafts count, from the moment they are announced, even if their bytes never
 * arrive. The sixteenth in a day gets a 429.
 */
const MOST_A_DAY = 15;
const LEVELS = ['PUBLIC_TO_EVERYONE', 'MUTUAL_FOLLOW_FRIENDS', 'SELF_ONLY'];

const Account = v.object({ user: v.string() });
/**
 * What was promised at the start. How much has arrived isn't kept here: it is read from the size
 * of the data file each time.
 */
const Upload = v.object({
  user: v.string(),
  size: v.number(),
  draft: v.boolean(),
  info: v.record(v.string(), v.unknown()),
  day: v.string(),
});
/**
 * Without `post_info` this still parses, with an empty object. A draft may come like that, but a
 * post then fails the check of its privacy level.
 */
const New = v.object({
  post_info: v.optional(v.record(v.string(), v.unknown()), {}),
  source_info: v.object({
    source: v.literal('FILE_UPLOAD'),
    video_size: v.number(),
    chunk_size: v.number(),
    total_chunk_count: v.number(),
  }),
});

const page = (body: string) =>
  new Response(`<!doctype html><meta charset="utf-8"><title>TikTok</title>${body}`, {
    headers: { 'Content-Type': 'text/html; charset=utf-8' },
  });
const good = (data: object) => json({ data, error: { code: 'ok', message: '' } });
const refuse = (code: string, status = 400) => json({ data: {}, error: { code, message: code } }, status);
/**
 * The day in UTC, so the count of posts starts anew at midnight there, not at the visitor's own.
 */
const today = () => new Date().toISOString().slice(0, 10);
/** As a text of a script in a page. */
const quoted = (text: string) => JSON.stringify(text).replaceAll('<', '\\u003c');

export const tiktok: Service = {
  path: PATH,
  // From its page, people are sent back here.
  linked: true,
  // The last part of a file may be almost twice as large as the others.
  limit: 20_000_000,
  // The two pages for signing in come first, since nobody has a token yet at that point.
  // Everything after them needs one in `X-TT-Token`.
  async answer(request, { folder }) {
    const accounts = recordsIn(join(folder, 'accounts'), Account);
    const uploads = recordsIn(join(folder, 'uploads'), Upload);
    const { pathname, searchParams } = new URL(request.url);
    const operation = pathname.slice(PATH.length + 1);
    const state = searchParams.get('state') ?? '';

    if (operation.startsWith('v2/auth/authorize')) {
      // This goes into an attribute of the page as it stands, so only letters, digits, "_" and "-"
      // are kept.
      const given = state.replace(/[^\w-]/g, '');
      const back = `${new URL(request.url).origin}${PATH}/callback`;
      if (searchParams.get('redirect_uri') !== back) return page('This app is not allowed here.');
      return page(`<form action="${back}"><input type="hidden" name="state" value="${given}">
        <input name="code" value="someone" aria-label="Account"><button>Allow</button></form>`);
    }
    if (operation === 'callback') {
      const user = searchParams.get('code') ?? '';
      const token = newId();
      // An empty name stands for a refusal: the token is then neither stored nor told.
      if (user) await accounts.put(token, { user });
      const told = user ? `token: ${quoted(token)}, expires: 86400` : `error: 'denied'`;
      return page(`<script>opener.postMessage({ type: 'velmoran-tiktok', state: ${quoted(state)}, ${told} }, location.origin);
        close();</script>`);
    }

    const account = await accounts.get(request.headers.get('X-TT-Token') ?? '');
    if (!account) return refuse('access_token_invalid', 401);
    const { user } = account;
    if (operation === 'put' && request.method === 'PUT') {
      // `URL.parse` gives `null` for what is no address, instead of throwing, so a missing or
      // broken `u` ends in the same refusal as a wrong host.
      const address = URL.parse(searchParams.get('u') ?? '');
      if (address?.protocol !== 'https:' || !UPLOAD_HOSTS.has(address.hostname)) return refuse('host', 403);
      const id = address.pathname.slice(1);
      const upload = await uploads.get(id);
      // "bytes 0-4999999/12000000" gives "0" and "4999999". Without a match both are undefined,
      // which the check of `to` below catches.
      const [, from, to] = /^bytes (\d+)-(\d+)\//.exec(request.headers.get('Content-Range') ?? '') ?? [];
      if (!upload) return refuse('upload', 404);
      // A part may start at the end of what is stored or before it, but not beyond, which would
      // leave a gap. With 5,000,000 bytes stored, 5000000 passes and 5000001 doesn't.
      if (!to || (await sizeOf(uploads.data(id))) < Number(from)) return refuse('range', 416);
      await append(uploads.data(id), request.body, Number(from));
      // The end of a range is inclusive, hence the one more: of 12,000,000 bytes, the last part
      // ends at 11999999 and gets a 201, the parts before it a 206.
      return new Response(null, { status: Number(to) + 1 === upload.size ? 201 : 206 });
    }
    if (request.method !== 'POST') return refuse('method', 405);
    // What isn't JSON becomes `null`, which the schemas below refuse, so it ends in an ordinary
    // error answer.
    const body: unknown = await request.json().catch(() => null);
    if (operation === 'creator') {
      return good({
        creator_nickname: user,
        creator_username: user,
        privacy_level_options: LEVELS,
        comment_disabled: false,
        duet_disabled: true,
        stitch_disabled: false,
        max_video_post_duration_sec: 600,
      });
    }
    if (operation === 'status') {
      const id = v.safeParse(v.object({ publish_id: v.string() }), body);
      const upload = id.success ? await uploads.get(id.output.publish_id) : null;
      if (!id.success || !upload) return refuse('invalid_publish_id');
      const data = uploads.data(id.output.publish_id);
      if ((await sizeOf(data)) < upload.size) return good({ status: 'PROCESSING_UPLOAD' });
      // MP4 and MOV files have "ftyp" in their bytes 4 to 7. A file too short for that fails as
      // well.
      const isFilm = (await readFile(data)).subarray(4, 8).toString() === 'ftyp';
      if (!isFilm) return good({ status: 'FAILED', fail_reason: 'file_format_check_failed' });
      return good({ status: upload.draft ? 'SEND_TO_USER_INBOX' : 'PUBLISH_COMPLETE' });
    }
    const asked = v.safeParse(New, body);
    const draft = operation === 'inbox';
    if ((!draft && operation !== 'init') || !asked.success) return refuse('invalid_params');
    const { post_info: info, source_info: source } = asked.output;
    if (!draft && !LEVELS.includes(String(info['privacy_level'])))
      return refuse('privacy_level_option_mismatch');
    const { chunk_size: part, total_chunk_count: count, video_size: size } = source;
    // The rest goes into the last part instead of one of its own: 12,000,000 bytes in parts of
    // 5,000,000 make two, the second with 7,000,000. A file smaller than one part still counts as
    // one.
    if (count !== Math.max(1, Math.floor(size / part))) return refuse('invalid_params');
    const sent = (await uploads.list()).filter(({ record }) => record.user === user && record.day === today());
    if (sent.length >= MOST_A_DAY) return refuse('spam_risk_too_many_posts', 429);
    const id = newId();
    await uploads.put(id, { user, size, draft, info, day: today() });
    // The page hands this address back as `u` of "put", which checks its host and takes the id
    // from its path. Changing its form here means changing it there.
    return good({ publish_id: id, upload_url: `https://open-upload.tiktokapis.com/${id}` });
  },
};
