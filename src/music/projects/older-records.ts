/** Earlier versions kept one clip and one mix, each in a place of its own. They become projects. */
import * as v from 'valibot';
import { Store } from '../../shell';
import type { KeptKind } from './kinds';

/**
 * Makes a project of what lies there; its id. The old record goes once the new one has been read back: it is the only
 * copy until then. One tab at a time does it.
 */
async function adopt<S extends object>(
  key: string,
  { kind, family }: KeptKind<S>,
  nameOf: () => Promise<string>,
): Promise<string | null> {
  return navigator.locks.request(`velmoran-old-${key}`, async () => {
    const old = await Store.get(key);
    if (old === undefined) return null;
    const project = kind.read(old);
    const name = await nameOf();
    const id = await family.add({ ...project, name }, { ...kind.info(project), name });
    kind.read(await Store.get(family.key(id)));
    await Store.del(key);
    return id;
  });
}

const Session = v.looseObject({ name: v.string(), pid: v.optional(v.string()) });

/** What the empty editor offers to go on with; its name is the clip's. */
async function lastSession(): Promise<v.InferOutput<typeof Session> | null> {
  const read = v.safeParse(Session, await Store.get('meta'));
  return read.success ? read.output : null;
}

export async function adoptClip<S extends object>(clips: KeptKind<S>): Promise<void> {
  if ((await lastSession())?.pid) return;
  const pid = await adopt('audio', clips, async () => (await lastSession())?.name || 'Untitled');
  const session = await lastSession();
  if (pid && session) await Store.put('meta', { ...session, pid });
}

export async function adoptMix<S extends object>(mixes: KeptKind<S>): Promise<void> {
  const id = await adopt('mix', mixes, async () => 'My mix');
  if (id && mixes.family.remembered() === null) mixes.family.remember(id);
}
