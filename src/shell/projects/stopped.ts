/**
 * A project may be more than a browser can take: opening it stops the page, or ends it. The next start must not open such
 * a project by itself, or nobody would get to the others any more.
 */
import * as v from 'valibot';
import { listen, readSetting, writeSetting } from '../../base';

const KEY = 'velmoran.opening';
/** So long the page must have lived on with a project. */
const SETTLED_MS = 1000;

const marked = () => readSetting(KEY, v.array(v.string()), []);
const unmark = (id: string) =>
  writeSetting(
    KEY,
    marked().filter((other) => other !== id),
  );
const lockOf = (id: string) => `velmoran-opening-${id}`;

/** Opens a project. It stays marked until the page has drawn it, or is left while it still can say so. */
export async function openMarked<T>(id: string, open: () => Promise<T>): Promise<T> {
  writeSetting(KEY, [...marked(), id]);
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  // Other tabs see by this that the page is still there.
  navigator.locks.request(lockOf(id), { mode: 'shared' }, () => ended).catch(() => {});
  const finish = () => {
    for (const close of closes) close();
    unmark(id);
    end();
  };
  const closes = [listen(window, 'pagehide', finish), listen(document, 'visibilitychange', finish)];
  try {
    return await open();
  } finally {
    setTimeout(finish, SETTLED_MS);
  }
}

/** Whether a page came to its end while it opened this project. Answers so once: then it may be tried again. */
export async function hasStoppedPage(id: string): Promise<boolean> {
  if (!marked().includes(id)) return false;
  const { held = [] } = await navigator.locks.query();
  if (held.some(({ name }) => name === lockOf(id))) return false;
  unmark(id);
  return true;
}
