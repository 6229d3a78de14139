/** Who is connected to Google Drive. Small, since it is read at every start. */
import * as v from 'valibot';
import { readSetting } from '../../../../shell';

export const ACCOUNT_KEY = 'velmoran.gd';
export const Account = v.object({ email: v.string(), name: v.string() });

export function isDriveOn(): boolean {
  return readSetting(ACCOUNT_KEY, v.nullable(Account), null) !== null;
}
