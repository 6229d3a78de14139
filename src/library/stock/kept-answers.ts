/** What the free catalogue has answered, kept in this browser for some weeks: it may not be asked often. */

const NAME = 'velmoran-catalogue-';
/** Answers are kept in one place for so long, and for as long after that. */
const PERIOD_MS = 21 * 24 * 60 * 60 * 1000;

const period = () => Math.floor(Date.now() / PERIOD_MS);
let cleared = 0;

/** This period's answers, then those of the one before; what is older goes. */
async function places(): Promise<Cache[]> {
  const names = [period(), period() - 1].map((each) => `${NAME}${each}`);
  if (cleared !== period()) {
    cleared = period();
    for (const name of await caches.keys()) {
      if (name.startsWith(NAME) && !names.includes(name)) await caches.delete(name);
    }
  }
  return Promise.all(names.map((name) => caches.open(name)));
}

/** `undefined` when there is none, or when the browser keeps nothing. */
export async function keptAnswer(address: string): Promise<unknown> {
  try {
    for (const place of await places()) {
      const found = await place.match(address);
      if (found) return await found.json();
    }
  } catch {
    // Sites without encryption have no such place, and a full disk none left.
  }
  return undefined;
}

export async function keepAnswer(address: string, answer: unknown): Promise<void> {
  try {
    const [place] = await places();
    await place!.put(address, Response.json(answer));
  } catch {
    // Then it is asked for again.
  }
}
