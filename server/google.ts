/**
 * Google as the editor knows it, for trying things out without an account: a sign-in without a window, Drive and
 * YouTube. Pages reach it when requests to Google are sent here.
 */
import { join } from 'node:path';
import * as v from 'valibot';
import { refuse } from './google-caller';
import { answerDrive, finishFile } from './google-drive';
import { answerUpload } from './google-uploads';
import { answerYouTube, finishVideo } from './google-youtube';
import { newId, recordsIn } from './records';
import type { Service } from './service';

const PATH = '/api/google';

/**
 * `exp` is in milliseconds, to be compared with `Date.now()`. The token's text isn't in the
 * record, since it is the key under which the record lies.
 */
const Token = v.object({ email: v.string(), scope: v.string(), exp: v.number() });

/** Takes the place of Google's own script. The account is the hinted one, else what the page's settings name. */
const SIGN_IN = `google = { ...globalThis.google, accounts: { oauth2: {
  initTokenClient: ({ scope, hint, callback, error_callback }) => ({
    requestAccessToken() {
      const email = localStorage.getItem('google-account') || hint || 'someone@example.com';
      fetch('${PATH}/token', { method: 'POST', body: JSON.stringify({ email, scope }) })
        .then((answer) => answer.json()).then(callback, error_callback);
    },
  }),
  revoke: (token, done) => fetch('${PATH}/revoke', { method: 'POST', body: token }).then(done),
} } };`;

const Asked = v.object({ email: v.string(), scope: v.string() });

export const google: Service = {
  path: PATH,
  limit: 10_000_000_000,
  async answer(request, { folder }) {
    const tokens = recordsIn(join(folder, 'tokens'), Token);
    const { pathname } = new URL(request.url);
    // What is left is the path as Google has it: "/api/google/upload/youtube/v3/videos" becomes
    // "/upload/youtube/v3/videos".
    const path = pathname.slice(PATH.length);
    if (path === '/gsi/client') {
      return new Response(SIGN_IN, { headers: { 'Content-Type': 'text/javascript' } });
    }
    if (path === '/token' && request.method === 'POST') {
      const asked = v.safeParse(Asked, await request.json().catch(() => null));
      // This goes out with status 200, so the script's `callback` gets the `error` as part of an
      // ordinary answer. `error_callback` only hears of requests that fail or answers that aren't
      // JSON.
      if (!asked.success) return Response.json({ error: 'invalid_request' });
      const { email, scope } = asked.output;
      const id = newId();
      // An hour in milliseconds, and the same hour in seconds as `expires_in` below. Both have to
      // change together.
      await tokens.put(id, { email, scope, exp: Date.now() + 3_600_000 });
      return Response.json({ access_token: id, expires_in: 3600, scope });
    }
    if (path === '/revoke' && request.method === 'POST') {
      // A token that can't be removed is no error to the page: it gets 200 either way, and its
      // `done` is called.
      await tokens.remove(await request.text()).catch(() => {});
      return new Response(null, { status: 200 });
    }
    // Browsers hide `Location` and `Range` from scripts of other origins unless they are named
    // here. Without them a page couldn't learn where to send its file, or how much of it has
    // arrived.
    const headers = { 'Access-Control-Allow-Origin': '*', 'Access-Control-Expose-Headers': 'Location, Range' };
    // Refusals pass through here too, so a page on another origin can read why it was refused.
    const answer = await answerApi(request, path, folder, (id) => tokens.get(id));
    for (const [name, value] of Object.entries(headers)) answer.headers.set(name, value);
    return answer;
  },
};

async function answerApi(
  request: Request,
  path: string,
  folder: string,
  tokenOf: (id: string) => Promise<v.InferOutput<typeof Token> | null>,
): Promise<Response> {
  // The address of an upload is its key.
  if (path.startsWith('/sessions/')) {
    // The names are the values that `kind` can have in a session. A new kind needs an entry here
    // as well.
    const finish = { drive: finishFile, youtube: finishVideo };
    return answerUpload(request, path.slice('/sessions/'.length), folder, (session) =>
      finish[session.kind](folder, session),
    );
  }
  // "Bearer abc" gives "abc". Uploads under way were answered above, so their requests need no
  // such header.
  const token = await tokenOf(/^Bearer (.+)$/.exec(request.headers.get('Authorization') ?? '')?.[1] ?? '');
  // An expired token counts like none at all. The caller is the token's email and scope, together
  // with the folder.
  const caller = token && token.exp > Date.now() ? { ...token, folder } : null;
  // This comes before the refusal because `answerDrive` also takes requests without a caller. The
  // paths are searched rather than compared from their start, since those of uploads have
  // "/upload" in front.
  if (path.includes('/drive/v3/')) return answerDrive(request, path, folder, caller);
  if (!caller) return refuse(401, 'authError');
  if (path.includes('/youtube/v3/')) return answerYouTube(request, path, caller);
  return refuse(404, 'notFound');
}
