/** Whether a token says truly who somebody is: Google has signed it, for this site, and not long ago. */
import { createRemoteJWKSet, errors, jwtVerify } from 'jose';
import { googleAccounts } from './settings';

const ISSUERS = ['https://accounts.google.com', 'accounts.google.com'];
const LONGEST_NAME = 60;

const known = new Map<string, ReturnType<typeof createRemoteJWKSet>>();

function keysAt(address: string) {
  const keys = known.get(address) ?? createRemoteJWKSet(new URL(address));
  known.set(address, keys);
  return keys;
}

export interface Person {
  /** The number by which Google knows them. */
  readonly sub: string;
  readonly name: string;
}

/** `null` for a token that proves nothing. Throws when the issuer's keys can't be had. */
export async function personOf(token: string): Promise<Person | null> {
  const { clientId, keysAddress } = googleAccounts();
  // Any token is for somebody without a name.
  if (!clientId) return null;
  try {
    const { payload } = await jwtVerify(token, keysAt(keysAddress), {
      algorithms: ['RS256'],
      issuer: ISSUERS,
      audience: clientId,
      // A token that doesn't name its end would hold for ever.
      requiredClaims: ['exp', 'iat', 'sub'],
      maxTokenAge: '1 day',
    });
    const { sub, given_name: first, name } = payload;
    if (typeof sub !== 'string' || sub === '') return null;
    const told = [first, name].find((one) => typeof one === 'string') ?? '';
    return { sub, name: String(told).slice(0, LONGEST_NAME) };
  } catch (error) {
    const isUnreached = error instanceof errors.JWKSTimeout || !(error instanceof errors.JOSEError);
    if (isUnreached) throw error;
    return null;
  }
}
