/**
 * Icons and emoji, as the public icon service offers them: "/search?query=star&prefixes=lucide,noto" and
 * "/lucide/star.svg?color=%23ffffff". Whatever `@iconify-json` set is installed can be had.
 */
import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import * as v from 'valibot';
import { json, type Service } from './service';

const PATH = '/api/icons';
/**
 * Neither name can hold a dot, a slash or a capital. An address of any other form gives no match,
 * and ends as a 404.
 */
const PICTURE = /^\/api\/icons\/([a-z\d-]+)\/([a-z\d-]+)\.svg$/;
/**
 * The colour is written straight into the markup, so it may hold nothing but a hash and hex
 * digits. A quote or a bracket would break the drawing.
 */
const COLOUR = /^#[\da-f]{3,8}$/i;
const MOST = 999;
const LONGEST_QUERY = 100;
const packages = createRequire(import.meta.url);

/**
 * Sizes that the whole set shares stand beside the icons, and an icon may have its own. A set that
 * names none gets 16 by 16.
 */
const Icons = v.object({
  icons: v.record(
    v.string(),
    v.object({ body: v.string(), width: v.optional(v.number()), height: v.optional(v.number()) }),
  ),
  width: v.optional(v.number(), 16),
  height: v.optional(v.number(), 16),
});
const Details = v.object({ categories: v.optional(v.record(v.string(), v.array(v.string())), {}) });
type IconSet = v.InferOutput<typeof Icons> & v.InferOutput<typeof Details>;

/** Each is searched from end to end while all others wait, so there are no more than the site's pages name. */
const SEARCHED: ReadonlySet<string> = new Set([
  ...['mdi', 'ph', 'tabler', 'lucide', 'material-symbols', 'solar', 'mingcute', 'ri', 'heroicons', 'iconoir'],
  ...['carbon', 'fluent', 'flat-color-icons', 'logos', 'skill-icons', 'emojione', 'fxemoji', 'vscode-icons'],
  ...['devicon', 'cryptocurrency-color', 'circle-flags', 'noto', 'twemoji', 'fluent-emoji-flat', 'openmoji'],
  ...['streamline-emojis', 'emojione-v1', 'noto-v1'],
]);

/**
 * It holds promises rather than finished sets, so requests that come while a set is being read
 * wait for the same reading.
 */
const read = new Map<string, Promise<IconSet | null>>();

/** Large files, so each is read once. */
function setNamed(name: string): Promise<IconSet | null> {
  let set = read.get(name);
  if (!set) {
    set = (async () => {
      // The name becomes part of a file's path, and not every caller has checked it. This also
      // turns away the empty name that `answer` passes for an address without a match.
      if (!/^[a-z\d-]+$/.test(name)) return null;
      try {
        // Both files are needed: if either is missing or has the wrong shape, the set counts as
        // not there.
        const [drawings, details] = await Promise.all(
          ['icons', 'metadata'].map(async (part): Promise<unknown> => {
            const file = packages.resolve(`@iconify-json/${name}/${part}.json`);
            return JSON.parse(await readFile(file, 'utf8'));
          }),
        );
        return { ...v.parse(Icons, drawings), ...v.parse(Details, details) };
      } catch {
        return null;
      }
    })();
    // It is stored before anything can be awaited, so the removal below comes after it even when
    // the name is refused at once.
    read.set(name, set);
    // Anybody may ask for any name, and there is no end of those.
    void set.then((found) => found ?? read.delete(name));
  }
  return set;
}

async function search(parameters: URLSearchParams): Promise<Response> {
  const query = (parameters.get('query') ?? '').slice(0, LONGEST_QUERY).toLowerCase();
  // "star-half star" becomes "star" and "half". The filter drops the empty pieces that spaces or
  // hyphens at the ends leave.
  const words = [...new Set(query.split(/[\s-]+/))].filter(Boolean);
  // A limit that is missing, zero or no number becomes 64, and 5000 becomes 999.
  const limit = Math.min(MOST, Number(parameters.get('limit')) || 64);
  const asked = new Set((parameters.get('prefixes') ?? '').split(','));
  // The sets keep the order in which the page named them, and so do the results. Names outside
  // `SEARCHED` are passed over silently, though their pictures can still be had.
  const names = [...asked].filter((name) => SEARCHED.has(name));
  const found: string[] = [];
  for (const name of names) {
    const set = await setNamed(name);
    // `every` is true for an empty list, so a query without words would otherwise find all icons.
    if (!set || words.length === 0) continue;
    const suits = (text: string) => words.every((word) => text.toLowerCase().includes(word));
    // Short names are the plain things: "star" before "star-half-filled".
    const named = Object.keys(set.icons)
      .filter(suits)
      .sort((a, b) => a.length - b.length);
    // When a category's name has all the words, all its icons count. They follow those found by
    // name, and the `Set` below keeps an icon that is in both at its first place.
    const ofKind = Object.entries(set.categories).flatMap(([kind, icons]) => (suits(kind) ? icons : []));
    found.push(...[...new Set([...named, ...ofKind])].map((icon) => `${name}:${icon}`));
  }
  // `total` counts what was found before the cut, so a page can tell that there is more.
  return json({ icons: found.slice(0, limit), total: found.length });
}

export const icons: Service = {
  path: PATH,
  limit: 0,
  async answer(request) {
    if (request.method !== 'GET') return new Response(null, { status: 405 });
    const { pathname, searchParams } = new URL(request.url);
    if (pathname === `${PATH}/search`) return search(searchParams);
    const [, name = '', icon = ''] = PICTURE.exec(pathname) ?? [];
    const set = await setNamed(name);
    // Any word may be asked for, also one that every object has.
    const drawing = set && Object.hasOwn(set.icons, icon) ? set.icons[icon] : undefined;
    if (!set || !drawing) return new Response(null, { status: 404 });
    // The icon's own size goes before that of its set.
    const { body, width = set.width, height = set.height } = drawing;
    const colour = searchParams.get('color') ?? '';
    // A colour of another form is ignored rather than refused, and the drawing keeps
    // `currentColor`.
    const drawn = COLOUR.test(colour) ? body.replaceAll('currentColor', colour) : body;
    const markup = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="1em" height="1em" viewBox="0 0 ${width} ${height}">${drawn}</svg>`;
    return new Response(markup, {
      headers: {
        'Content-Type': 'image/svg+xml; charset=utf-8',
        'Cache-Control': 'public, max-age=604800',
        'Access-Control-Allow-Origin': '*',
      },
    });
  },
};
