/** Google's sign-in window. It hands out a token for what the user allows, and nothing of it is ever stored. */
import { CLOUD_KEYS, Failure } from '../../base';
import { loadScript } from '../load-script';

interface TokenAnswer {
  access_token?: string;
  /** Seconds; a number or its text. */
  expires_in?: number | string;
  /** What was allowed, with spaces between. */
  scope?: string;
  error?: string;
}

interface GoogleAccounts {
  oauth2: {
    initTokenClient(options: {
      client_id: string;
      scope: string;
      hint?: string;
      prompt?: '' | 'consent';
      callback(answer: TokenAnswer): void;
      error_callback(error: unknown): void;
    }): { requestAccessToken(): void };
    revoke(token: string, done: () => void): void;
  };
}

const page = globalThis as unknown as { google?: { accounts?: GoogleAccounts } };
const HOUR = 3600;

export interface GoogleToken {
  token: string;
  /** When it ends, in milliseconds since 1970. */
  exp: number;
  /** Each of the rights that were given. */
  scopes: readonly string[];
}

export interface GoogleRights {
  scope: string;
  /** The account that was used before. */
  hint?: string;
  /** "" asks only for what wasn't allowed yet. */
  prompt?: '' | 'consent';
}

export async function loadGoogleSignIn(): Promise<GoogleAccounts> {
  await loadScript('https://accounts.google.com/gsi/client');
  const accounts = page.google?.accounts;
  if (!accounts) throw new Failure('network');
  return accounts;
}

/** Asks for a token. The window opens only out of a press. */
export async function googleToken({ scope, hint, prompt }: GoogleRights): Promise<GoogleToken> {
  const { oauth2 } = await loadGoogleSignIn();
  return new Promise((resolve, reject) => {
    oauth2
      .initTokenClient({
        client_id: CLOUD_KEYS.googleClientId,
        scope,
        ...(hint && { hint }),
        ...(prompt !== undefined && { prompt }),
        callback({ access_token: token, error, expires_in: seconds, scope: given = '' }) {
          if (!token || error) reject(new Failure(error ?? 'token'));
          else {
            const exp = Date.now() + 1000 * (Number(seconds) || HOUR);
            resolve({ token, exp, scopes: given.split(' ').filter(Boolean) });
          }
        },
        error_callback: (error) => reject(new Failure('sign-in', { cause: error })),
      })
      .requestAccessToken();
  });
}

/** From now on nobody can use the token. */
export async function revokeGoogleToken(token: string): Promise<void> {
  const { oauth2 } = await loadGoogleSignIn();
  return new Promise((resolve) => oauth2.revoke(token, resolve));
}
