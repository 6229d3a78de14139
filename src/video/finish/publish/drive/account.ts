/** Who is connected to Google Drive. Small, since it is read at every start. */
import * as v from 'valibot';
import { readSetting } from '../../../../shell';

export const ACCOUNT_KEY = 'velmoran.gd';
const Account = v.nullable(v.object({ email: v.string(), name: v.string() }));

export type SyncState = '' | 'pending' | 'sync' | 'ok' | 'err' | 'auth';

export const GD = {
  token: null as string | null,
  /** In milliseconds since 1970. */
  exp: 0,
  email: '',
  name: '',
  /** Ids of folders, by "<parent or root>/<name>". */
  sub: {} as Record<string, string>,
  busy: false,
  state: '' as SyncState,
  /** The user has connected before, and not signed out. */
  on: false,
};

const stored = () => readSetting(ACCOUNT_KEY, Account, null);

export const isDriveOn = () => stored() !== null;

/** They may have connected in another tab. */
export function recallAccount(): void {
  const account = stored();
  if (account) Object.assign(GD, account, { on: true });
}
