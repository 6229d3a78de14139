/** The site's cookies, which the program keeps itself: its pages' requests never reach the network directly. */

export interface Cookie {
  name: string;
  value: string;
  path: string;
  httpOnly: boolean;
  sameSite: 'lax' | 'strict' | 'no_restriction';
  /** Seconds since the epoch; absent for a cookie that ends with the program. */
  expires?: number;
}

/** The store that the windows' pages share. All cookies belong to the site's own host and are secure. */
export interface CookieStore {
  all(): Promise<{ name: string; value: string }[]>;
  set(cookie: Cookie): Promise<void>;
  remove(name: string): Promise<void>;
}

const SAME_SITE: Readonly<Record<string, Cookie['sameSite']>> = {
  lax: 'lax',
  strict: 'strict',
  none: 'no_restriction',
};

/** One Set-Cookie line; `expires` in the past or at once asks for its removal. */
export function parseCookie(line: string, now = Date.now()): (Cookie & { gone: boolean }) | null {
  const [first = '', ...attributes] = line.split(';');
  const equals = first.indexOf('=');
  if (equals < 1) return null;
  const cookie: Cookie = {
    name: first.slice(0, equals).trim(),
    value: first.slice(equals + 1).trim(),
    path: '/',
    httpOnly: false,
    sameSite: 'lax',
  };
  let maxAge: number | undefined;
  for (const attribute of attributes) {
    const at = attribute.indexOf('=');
    const name = (at < 0 ? attribute : attribute.slice(0, at)).trim().toLowerCase();
    const value = at < 0 ? '' : attribute.slice(at + 1).trim();
    if (name === 'max-age' && Number.isFinite(Number.parseFloat(value))) maxAge = Number.parseFloat(value);
    else if (name === 'expires' && !Number.isNaN(Date.parse(value))) cookie.expires = Date.parse(value) / 1000;
    else if (name === 'httponly') cookie.httpOnly = true;
    else if (name === 'path') cookie.path = value || '/';
    else if (name === 'samesite') cookie.sameSite = SAME_SITE[value.toLowerCase()] ?? 'lax';
  }
  if (maxAge !== undefined) cookie.expires = now / 1000 + maxAge;
  return { ...cookie, gone: maxAge !== undefined && maxAge <= 0 };
}

export async function storeCookies(store: CookieStore, response: Response): Promise<void> {
  for (const line of response.headers.getSetCookie()) {
    const cookie = parseCookie(line);
    if (!cookie) continue;
    const { gone, ...kept } = cookie;
    // A store that refuses a cookie mustn't keep the page from its answer.
    await (gone ? store.remove(cookie.name) : store.set(kept)).catch(() => {});
  }
}

export async function cookieHeader(store: CookieStore): Promise<string> {
  const cookies = await store.all().catch(() => []);
  return cookies.map(({ name, value }) => `${name}=${value}`).join('; ');
}
