/** What rooms offer that nobody takes: a front door names what others use, and nothing else. */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';

/** Where those are who use the rooms. */
const USERS = ['src', 'e2e', 'bench', 'server', 'scripts', 'host', 'build'];
/**
 * Paths must start with a dot, so packages are passed over; `import('./x')` matches as well as
 * `from './x'`.
 */
export const IMPORT = /(?:\bfrom|\bimport)\s*\(?\s*['"](\.[^'"]+)['"]/g;
const OFFER = /export (?:type )?\{([^}]*)\} from/g;

function offersOf(room: string): string[] {
  const door = join(room, 'index.ts');
  if (!existsSync(door)) return [];
  // The last word of each piece is the name outsiders see: `type A as B` gives B. A trailing comma
  // leaves an empty piece, which the filter drops.
  return [...readFileSync(door, 'utf8').matchAll(OFFER)].flatMap(([, names]) =>
    names!
      .split(',')
      .map((name) => name.trim().split(' ').at(-1)!)
      .filter(Boolean),
  );
}

export function unusedOffers(rooms: readonly string[]): string[] {
  const doors = new Map(rooms.map((room) => [join('src', room), new Set<string>()]));
  for (const folder of USERS) {
    for (const found of readdirSync(folder, { recursive: true, withFileTypes: true })) {
      if (!found.isFile() || !found.name.endsWith('.ts')) continue;
      const file = join(found.parentPath, found.name);
      const text = readFileSync(file, 'utf8');
      const taken = new Set<Set<string>>();
      for (const [, path] of text.matchAll(IMPORT)) {
        // In `src/shell/a.ts`, both `../audio` and `../audio/index` become `src/audio`, the form
        // of the keys in `doors`.
        const room = normalize(join(dirname(file), path!)).replace(/\/index$/, '');
        const named = doors.get(room);
        // A room's own files don't count as its users. The slash keeps `src/audio-x` from passing
        // as part of `src/audio`.
        if (named && !file.startsWith(`${room}/`)) taken.add(named);
      }
      if (taken.size === 0) continue;
      const words = text.match(/\b\w+\b/g) ?? [];
      // Words count wherever they stand in the file, so import lists need no parsing and a renamed
      // import still counts under its offered name.
      for (const named of taken) for (const word of words) named.add(word);
    }
  }
  return [...doors].flatMap(([room, named]) =>
    offersOf(room)
      .filter((name) => !named.has(name))
      .map((name) => `${room}/index.ts offers ${name}, which nobody uses.`),
  );
}
