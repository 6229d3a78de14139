/** The connection to the user's own Google Drive, where the editor sees only the files that it has made. */
import * as v from 'valibot';
import {
  type Close,
  DRIVE_SCOPE,
  Failure,
  failureCode,
  googleToken,
  revokeGoogleToken,
  writeSetting,
} from '../../../../shell';
import { type Asked, askGoogle } from '../google/api';
import { ResumableUpload, type UploadStart } from '../google/upload';
import { ACCOUNT_KEY, GD, recallAccount, type SyncState } from './account';

export { GD, type SyncState } from './account';

recallAccount();

const changed = new Set<() => void>();

/** Runs whenever the badge may have something else to say. */
export function onDriveChange(run: () => void): Close {
  changed.add(run);
  return () => changed.delete(run);
}

export function tellDrive(state: SyncState = GD.state): void {
  GD.state = state;
  for (const run of changed) run();
}

export function tokenValid(): boolean {
  return GD.token !== null && Date.now() < GD.exp - 60_000;
}

const About = v.object({ user: v.object({ displayName: v.string(), emailAddress: v.string() }) });

/** Asks for a token, which needs the press that led here. Without a hint, the user chooses among all accounts. */
async function askForToken(hint: string): Promise<string> {
  const given = await googleToken({ scope: DRIVE_SCOPE, hint, prompt: GD.on ? '' : 'consent' });
  if (!hint) Object.assign(GD, { email: '', name: '', sub: {} });
  GD.token = given.token;
  GD.exp = given.exp;
  // The user may have chosen another account in Google's window.
  const about = v.safeParse(
    About,
    await driveJson('drive/v3/about?fields=user(displayName,emailAddress)').catch(() => null),
  );
  if (about.success) {
    const { displayName, emailAddress } = about.output.user;
    if (emailAddress !== GD.email) GD.sub = {};
    Object.assign(GD, { name: displayName, email: emailAddress });
  }
  return given.token;
}

const driveToken = async (): Promise<string> =>
  GD.token !== null && tokenValid() ? GD.token : askForToken(GD.email);

/**
 * Connects the user's Drive: from then on it also keeps their projects, which may belong into another account than a
 * review link did.
 */
export async function gdAuth(): Promise<string> {
  const token = GD.on ? await driveToken() : await askForToken('');
  GD.on = true;
  writeSetting(ACCOUNT_KEY, { email: GD.email, name: GD.name });
  tellDrive();
  return token;
}

/** For those who only put a single file there. */
export const gdAuthOnce = (): Promise<string> => (GD.on ? gdAuth() : driveToken());

async function withToken<T>(work: (token: string) => Promise<T>): Promise<T> {
  if (GD.token === null || !tokenValid()) throw new Failure('auth');
  try {
    return await work(GD.token);
  } catch (error) {
    if (failureCode(error) === 'auth') {
      GD.token = null;
      tellDrive();
    }
    throw error;
  }
}

export const driveFetch = (path: string, asked?: Asked) => withToken((token) => askGoogle(token, path, asked));

export async function driveJson(path: string, asked?: Asked): Promise<unknown> {
  return (await driveFetch(path, asked)).json();
}

/** What the user reads when Drive has refused something. */
export function whyNot(error: unknown, otherwise: string): string {
  const isFull = failureCode(error) === 'storageQuotaExceeded';
  return isFull ? 'Your Google Drive is full. Make room there and try again.' : otherwise;
}

const HasId = v.object({ id: v.string() });

const FOLDER = 'application/vnd.google-apps.folder';
const quoted = (text: string) => `'${text.replace(/[\\']/g, '\\$&')}'`;

export async function ensureFolder(name: string, parent?: string): Promise<string> {
  const key = `${parent ?? 'root'}/${name}`;
  const known = GD.sub[key];
  if (known) return known;
  const wanted = [
    `name=${quoted(name)}`,
    `mimeType=${quoted(FOLDER)}`,
    'trashed=false',
    `${quoted(parent ?? 'root')} in parents`,
  ].join(' and ');
  const asked = new URLSearchParams({ q: wanted, fields: 'files(id)', spaces: 'drive' });
  const found = v.parse(v.object({ files: v.array(HasId) }), await driveJson(`drive/v3/files?${asked}`));
  const json = { name, mimeType: FOLDER, ...(parent && { parents: [parent] }) };
  const { id } = found.files[0] ?? v.parse(HasId, await driveJson('drive/v3/files?fields=id', { json }));
  GD.sub[key] = id;
  return id;
}

export interface DriveFileInfo {
  name: string;
  appProperties: Readonly<Record<string, string>>;
  /** The folder of a new file. */
  parents?: readonly string[];
}

export class DriveUpload {
  private readonly upload: ResumableUpload;

  /** With an id, the content takes the place of that file's. */
  constructor(
    blob: Blob,
    { name, appProperties, parents }: DriveFileInfo,
    private readonly fileId?: string,
  ) {
    const start: UploadStart = {
      path: `upload/drive/v3/files${fileId ? `/${encodeURIComponent(fileId)}` : ''}?uploadType=resumable&fields=id`,
      method: fileId ? 'PATCH' : 'POST',
      json: { name, appProperties, ...(!fileId && parents && { parents }) },
    };
    this.upload = new ResumableUpload(blob, start);
  }

  /** Answers the file's id. */
  async run(signal: AbortSignal, onProgress: (fraction: number) => void = () => {}): Promise<string> {
    const text = await withToken((token) => this.upload.run(token, signal, onProgress));
    try {
      return v.parse(HasId, JSON.parse(text)).id;
    } catch {
      if (this.fileId) return this.fileId;
      throw new Failure('reply');
    }
  }
}

export async function gdSignOut(): Promise<void> {
  const { token } = GD;
  Object.assign(GD, { token: null, exp: 0, email: '', name: '', sub: {}, on: false });
  writeSetting(ACCOUNT_KEY, null);
  tellDrive('');
  if (token) await revokeGoogleToken(token).catch(() => {});
}
