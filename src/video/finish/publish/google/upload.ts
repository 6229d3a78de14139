/** Uploads that go on where a broken connection has stopped them. */
import { cancelled, Failure, orCancelled, waitMs } from '../../../../shell';
import { type Asked, askGoogle, reasonOf } from './api';

export interface UploadStart extends Asked {
  path: string;
  type?: string;
}

interface Answer {
  status: number;
  text: string;
  /** The last byte that has arrived, in the answer to an unfinished upload. */
  range: string | null;
}

const WAITS_MS = [1000, 3000, 9000, 20_000];

/** By `XMLHttpRequest`, since `fetch` doesn't tell how much has gone out. Status 0 stands for a broken connection. */
function put(
  address: string,
  body: Blob | null,
  headers: Readonly<Record<string, string>>,
  signal: AbortSignal,
  onProgress: (sent: number) => void,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const stop = () => request.abort();
    request.open('PUT', address);
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.upload.onprogress = ({ loaded }) => onProgress(loaded);
    request.onloadend = () => {
      signal.removeEventListener('abort', stop);
      if (signal.aborted) reject(cancelled());
      const { status, responseText: text } = request;
      resolve({ status, text, range: status === 308 ? request.getResponseHeader('Range') : null });
    };
    signal.addEventListener('abort', stop);
    if (signal.aborted) reject(cancelled());
    else request.send(body);
  });
}

/** One file on its way. After a failure with "network", `run` goes on with what is missing. */
export class ResumableUpload {
  private address: string | null = null;

  constructor(
    private readonly file: Blob,
    private readonly start: UploadStart,
  ) {}

  private async begin(token: string, signal: AbortSignal): Promise<string> {
    const { path, type = 'application/octet-stream', headers, ...asked } = this.start;
    const response = await askGoogle(token, path, {
      method: 'POST',
      ...asked,
      headers: {
        ...headers,
        'X-Upload-Content-Type': this.file.type || type,
        'X-Upload-Content-Length': String(this.file.size),
      },
      signal,
    });
    const address = response.headers.get('Location');
    if (!address) throw new Failure('reply');
    return address;
  }

  /** Answers the text of the last answer, which describes the new file. */
  async run(token: string, signal: AbortSignal, onProgress: (fraction: number) => void): Promise<string> {
    const { size } = this.file;
    const type = this.file.type || (this.start.type ?? 'application/octet-stream');
    let arrived = 0;
    for (let tries = 0; ; ) {
      const isNew = this.address === null;
      this.address ??= await this.begin(token, signal);
      const asked = isNew
        ? null
        : await put(this.address, null, { 'Content-Range': `bytes */${size}` }, signal, () => {});
      let answer = asked;
      if (!asked || asked.status === 308) {
        const from = asked?.range ? Number(/-(\d+)$/.exec(asked.range)?.[1] ?? -1) + 1 : 0;
        const headers = {
          'Content-Type': type,
          ...(from > 0 && { 'Content-Range': `bytes ${from}-${size - 1}/${size}` }),
        };
        // What got through shows that the connection was back for a while.
        if (from > arrived) tries = 0;
        arrived = Math.max(arrived, from);
        const tell = (sent: number) => onProgress((from + sent) / Math.max(1, size));
        answer = await put(this.address, from > 0 ? this.file.slice(from) : this.file, headers, signal, tell);
      }
      const { status, text } = answer!;
      if (status >= 200 && status < 300) return text;
      const isGone = status === 404 || status === 410;
      const isBroken = status === 0 || status === 308 || status === 429 || status >= 500;
      if (isGone) this.address = null;
      else if (!isBroken) throw new Failure(status === 401 ? 'auth' : (reasonOf(text) ?? `upload ${status}`));
      const wait = WAITS_MS[tries++];
      if (wait === undefined) throw new Failure('network');
      await orCancelled(waitMs(wait), signal);
    }
  }
}
