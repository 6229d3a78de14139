/** Signing in to TikTok, and asking it by way of the site's server, which passes every request on. */
import * as v from 'valibot';
import { CLOUD_KEYS, Failure, listen, orCancelled, SERVICES, TIKTOK, waitMs } from '../../../../shell';
import { KEY, TT } from './signed-in';

export const isSignedIn = () => TT.token !== null && TT.exp > Date.now();

export function ttForget(): void {
  Object.assign(TT, { token: null, exp: 0, user: '' });
  try {
    sessionStorage.removeItem(KEY);
  } catch {
    // It was never kept.
  }
}

const Message = v.object({
  type: v.literal('velmoran-tiktok'),
  state: v.optional(v.string()),
  token: v.optional(v.nullable(v.string())),
  expires: v.optional(v.nullable(v.number())),
  error: v.optional(v.nullable(v.string())),
});

const DAY = 86_400;
const LOOK_MS = 600;
/** The window closes itself right after its answer, which may arrive later on a busy computer. */
const LOOKS_AFTER = 16;

/** Opens TikTok's own window, which needs the press that led here. */
export function ttSignIn(): Promise<string> {
  const state = `${crypto.randomUUID()}${Date.now().toString(36)}`;
  const asked = new URLSearchParams({
    client_key: CLOUD_KEYS.ttKey,
    scope: 'user.info.basic,video.publish,video.upload',
    response_type: 'code',
    redirect_uri: `${location.origin}/api/tiktok/callback`,
    state,
  });
  const popup = window.open(`${TIKTOK}/v2/auth/authorize/?${asked}`, 'tiktok', 'width=520,height=720');
  if (!popup) return Promise.reject(new Failure('popup'));
  return new Promise<string>((resolve, reject) => {
    const finish = (done: () => void) => {
      stop();
      clearInterval(watch);
      done();
    };
    const stop = listen(window, 'message', (event) => {
      const { data, origin } = event as MessageEvent;
      const read = v.safeParse(Message, data);
      if (origin !== location.origin || !read.success) return;
      const { error, expires, state: answered, token } = read.output;
      if (answered !== state || !token) {
        finish(() => reject(new Failure(error || 'auth')));
        return;
      }
      Object.assign(TT, { token, exp: Date.now() + 1000 * (expires || DAY) - 60_000 });
      try {
        sessionStorage.setItem(KEY, JSON.stringify({ token, exp: TT.exp }));
      } catch {
        // It holds until the page closes.
      }
      finish(() => resolve(token));
    });
    let closed = 0;
    const watch = setInterval(() => {
      if (popup.closed) closed++;
      if (closed > LOOKS_AFTER) finish(() => reject(new Failure('closed')));
    }, LOOK_MS);
  });
}

const Reply = v.object({
  data: v.optional(v.nullable(v.record(v.string(), v.unknown()))),
  error: v.optional(v.nullable(v.object({ code: v.string(), message: v.optional(v.string(), '') }))),
});

export type TikTokOperation = 'creator' | 'init' | 'inbox' | 'status';

/** Fails with TikTok's own code, or "http 502". */
export async function ttApi(
  operation: TikTokOperation,
  body: object = {},
  signal?: AbortSignal,
): Promise<Record<string, unknown>> {
  const response = await fetch(`${SERVICES}/api/tiktok/${operation}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', 'X-TT-Token': TT.token ?? '' },
    body: JSON.stringify(body),
    signal: signal ?? null,
  }).catch((error: unknown) => {
    signal?.throwIfAborted();
    throw new Failure('network', { cause: error });
  });
  const reply = v.safeParse(Reply, await response.json().catch(() => null));
  const { code, message } = (reply.success && reply.output.error) || { code: 'ok', message: '' };
  if (code !== 'ok') throw new Failure(code, { cause: message });
  if (!response.ok || !reply.success) throw new Failure(`http ${response.status}`);
  return reply.output.data ?? {};
}

export const CHUNK = 10_000_000;
const TRIES = 3;
const RETRY_MS = 1500;

/** Where each part begins, and the end; the last one takes the rest. */
export function chunksOf(size: number, chunk = Math.min(CHUNK, size)): number[] {
  const count = Math.max(1, Math.floor(size / chunk));
  return [...Array.from({ length: count }, (_, i) => i * chunk), size];
}

/** One video on its way. After a failure with "network", `run` goes on with the parts that are missing. */
export class ChunkedUpload {
  private next = 0;

  constructor(
    private readonly address: string,
    private readonly file: Blob,
  ) {}

  async run(signal: AbortSignal, onProgress: (fraction: number) => void): Promise<void> {
    const { size } = this.file;
    const ends = chunksOf(size);
    for (; this.next < ends.length - 1; this.next++) {
      signal.throwIfAborted();
      const [from, to] = [ends[this.next]!, ends[this.next + 1]!];
      await this.send(from, to, signal);
      onProgress(to / size);
    }
  }

  private async send(from: number, to: number, signal: AbortSignal): Promise<void> {
    for (let tries = 1; ; tries++) {
      const response = await fetch(`${SERVICES}/api/tiktok/put?u=${encodeURIComponent(this.address)}`, {
        method: 'PUT',
        headers: {
          'Content-Type': 'video/mp4',
          'Content-Range': `bytes ${from}-${to - 1}/${this.file.size}`,
          'X-TT-Token': TT.token ?? '',
        },
        body: this.file.slice(from, to),
        signal,
      }).catch(() => null);
      signal.throwIfAborted();
      if (response?.ok) return;
      if (tries === TRIES) throw new Failure(response ? `upload ${response.status}` : 'network');
      await orCancelled(waitMs(RETRY_MS), signal);
    }
  }
}
