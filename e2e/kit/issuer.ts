/** Plays Google's part in signing in: signs tokens that say who somebody is, and publishes the key to check them. */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { exportJWK, generateKeyPair, type JWTPayload, SignJWT } from 'jose';

export const CLIENT_ID = 'test.apps.googleusercontent.com';

export async function startIssuer() {
  const { privateKey, publicKey } = await generateKeyPair('RS256', { extractable: true });
  const key = { ...(await exportJWK(publicKey)), kid: 'one', alg: 'RS256', use: 'sig' };
  const server = createServer((_, response) => {
    response.setHeader('Content-Type', 'application/json');
    response.end(JSON.stringify({ keys: [key] }));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/keys`;
  return {
    privateKey,
    publicKey,
    /** What a server is to be told, so that it believes these tokens. */
    settings: { VELMORAN_GOOGLE_CLIENT_ID: CLIENT_ID, VELMORAN_GOOGLE_KEYS_URL: address },
    /** A good token for somebody; claims and header replace its own, and `undefined` takes one away. */
    token(sub: string, claims: JWTPayload = {}, header = {}, signedBy: CryptoKey | Uint8Array = privateKey) {
      const now = Math.floor(Date.now() / 1000);
      const good = {
        iss: 'https://accounts.google.com',
        aud: CLIENT_ID,
        given_name: sub,
        iat: now,
        exp: now + 3600,
      };
      return new SignJWT({ ...good, sub, ...claims })
        .setProtectedHeader({ alg: 'RS256', kid: 'one', ...header })
        .sign(signedBy);
    },
    stop: () => server.close(),
  };
}
