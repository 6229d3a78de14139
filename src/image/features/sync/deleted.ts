/** Designs that were deleted here, until the cloud knows it too: else they would come back from there. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../../shell';

const SETTING = 'velmoran.syncdel';
const MOST = 200;

/** `updated` is that of the last state that was known here. */
const Deleted = v.array(v.object({ id: v.string(), mark: v.string(), updated: v.number() }));

const read = () => readSetting(SETTING, Deleted, []);

export function noteDeleted(id: string, mark: string, updated: number): void {
  writeSetting(SETTING, [{ id, mark, updated }, ...read()].slice(0, MOST));
}

export function forgetDeleted(id: string, mark: string): void {
  const others = read().filter((one) => one.id !== id || one.mark !== mark);
  writeSetting(SETTING, others);
}

/** The last known `updated` of each, by its id. */
export function deletedWith(mark: string): ReadonlyMap<string, number> {
  return new Map(read().flatMap((one) => (one.mark === mark ? [[one.id, one.updated] as const] : [])));
}
