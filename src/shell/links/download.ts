/** A file from elsewhere, with the name that it has there. */

import { Failure, readBody } from '../../base';
import { setBusyProgress } from '../busy';

/**
 * Matched as a part of the content type, so `audio/mpeg` gives .mp3 and `video/mp4` gives .m4a.
 */
const EXTENSIONS = [
  ['mpeg', '.mp3'],
  ['wav', '.wav'],
  ['mp4', '.m4a'],
] as const;

/**
 * Takes the first name it finds: the encoded `filename*`, the plain `filename`, then the last part
 * of the path. An empty result becomes "download".
 */
function nameFrom(response: Response): string {
  const disposition = response.headers.get('Content-Disposition') ?? '';
  const encoded = /filename\*\s*=\s*(?:UTF-8'[^']*')?([^;]+)/i.exec(disposition)?.[1];
  const plain = /filename\s*=\s*("[^"]*"|[^;]+)/i.exec(disposition)?.[1];
  // `response.url` is the address after redirects.
  const inAddress = new URL(response.url || location.href).pathname.split('/').at(-1);
  const given = (encoded ?? plain ?? inAddress ?? '').trim().replace(/^"|"$/g, '');
  try {
    return decodeURIComponent(given) || 'download';
  } catch {
    // A percent sign of its own, as in "100% live.wav".
    return given;
  }
}

function withExtension(name: string, type: string): string {
  // Only 2 to 5 letters or digits count as an extension: "old.backup" has six, so as `video/mp4`
  // it becomes "old.backup.m4a".
  if (/\.[a-z0-9]{2,5}$/i.test(name)) return name;
  return name + (EXTENSIONS.find(([part]) => type.includes(part))?.[1] ?? '');
}

export async function downloadLink(address: string, name?: string, headers?: HeadersInit): Promise<File> {
  const response = await fetch(address, { headers });
  // `fetch` doesn't reject on a status such as 403, and the error page would be saved as the file.
  if (!response.ok) throw new Failure(`HTTP ${response.status}`);
  const type = (response.headers.get('Content-Type') ?? '').split(';')[0]!.trim();
  const fullName = withExtension(name ?? nameFrom(response), type);
  const body = await readBody(response, setBusyProgress);
  return new File([body], fullName, { type });
}
