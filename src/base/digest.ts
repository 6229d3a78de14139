import { hexText } from './colours';

/** The SHA-256 of a text, in 64 digits. */
export async function sha256Text(text: string): Promise<string> {
  return hexText(new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))));
}
