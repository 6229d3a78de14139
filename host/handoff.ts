/**
 * Sign-ins that Google doesn't allow inside a program's window: they run in the user's own browser and come back
 * through a link of the program's own scheme. States, codes, verifiers and tokens are never logged.
 */
import { createHash, randomBytes } from 'node:crypto';
import { ORIGIN, SCHEME } from './settings';

const LIMIT_MS = 10 * 60 * 1000;

export interface DesktopSignInResult {
  code?: string;
  verifier: string;
}

export interface GoogleAccessToken {
  access_token: string;
  /** Seconds. */
  expires_in: number;
  scope: string;
  token_type: 'Bearer';
}

type Kind = 'signin' | 'token';

interface Pending {
  kind: Kind;
  verifier: string;
  timer: ReturnType<typeof setTimeout>;
  resolve(result: DesktopSignInResult | GoogleAccessToken): void;
  reject(error: Error): void;
}

export interface HandOffTools {
  openExternal(address: string): void;
  /** Restores, shows and focuses the main window. */
  bringForward(): void;
}

const code = (bytes: number) => randomBytes(bytes).toString('base64url');

export class HandOffs {
  private readonly pending = new Map<string, Pending>();

  constructor(private readonly tools: HandOffTools) {}

  signIn(): Promise<DesktopSignInResult> {
    const verifier = code(32);
    const challenge = createHash('sha256').update(verifier).digest('base64url');
    return this.start('signin', verifier, { challenge }) as Promise<DesktopSignInResult>;
  }

  token(scope: string, hint: string): Promise<GoogleAccessToken> {
    return this.start('token', '', { scope, hint }) as Promise<GoogleAccessToken>;
  }

  /** Gives up every sign-in that waits. */
  cancel(): void {
    for (const state of [...this.pending.keys()]) this.take(state)?.reject(new Error('cancelled'));
  }

  /** A link of the scheme, from whoever opened it: only one that carries a waiting state settles anything. */
  receive(link: string): void {
    const url = URL.canParse(link) ? new URL(link) : null;
    if (url?.protocol !== `${SCHEME}:`) return;
    this.tools.bringForward();
    const fragment = new URLSearchParams(url.hash.slice(1));
    const entry = this.take(url.searchParams.get('state') ?? fragment.get('state') ?? '');
    if (!entry) return;
    const target = url.host || url.pathname.replace(/^\/+/, '');
    const error = url.searchParams.get('error') ?? fragment.get('error');
    const token = fragment.get('access_token');
    if (error) {
      entry.reject(new Error(error));
    } else if (target === 'signin' && entry.kind === 'signin') {
      const given = url.searchParams.get('code');
      entry.resolve({ ...(given === null ? {} : { code: given }), verifier: entry.verifier });
    } else if (target === 'token' && entry.kind === 'token' && token) {
      entry.resolve({
        access_token: token,
        expires_in: Number(fragment.get('expires_in')) || 3600,
        scope: fragment.get('scope') ?? '',
        token_type: 'Bearer',
      });
    } else {
      entry.reject(new Error('mismatch'));
    }
  }

  private start(kind: Kind, verifier: string, extra: Record<string, string>) {
    const state = code(18);
    return new Promise<DesktopSignInResult | GoogleAccessToken>((resolve, reject) => {
      const timer = setTimeout(() => this.take(state)?.reject(new Error('timeout')), LIMIT_MS);
      this.pending.set(state, { kind, verifier, timer, resolve, reject });
      this.tools.openExternal(
        `${ORIGIN}/desktop-signin?${new URLSearchParams({ mode: kind, state, ...extra })}`,
      );
    });
  }

  /** Whoever takes an entry settles it, so that it ends once. */
  private take(state: string): Pending | undefined {
    const entry = this.pending.get(state);
    this.pending.delete(state);
    clearTimeout(entry?.timer);
    return entry;
  }
}
