/**
 * The site's other pages, and the scripts that have bundles of their own. Each folder in "src/site" that has an
 * "index.ts" becomes a script at the site's root: "src/site/chat" is "/chat.js". They carry no hash, since pages of other
 * versions ask for them, too. The pages lie in "src/site/pages", all in the frame "frame.html".
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';
import { build, type Plugin, type UserConfig } from 'vite';

const SITE = resolve('src/site');
const PAGES = join(SITE, 'pages');
const FRAME = 'frame';

/** Those that the editor and most pages have, in the order in which they are to run. */
const EVERYWHERE = ['chat', 'community', 'account', 'visits'];
/** Who has come here wants to do one thing, and be sure who else takes part in it. */
const ALONE = 'desktop-signin';

/** The script that a page is for, if there is one. Without scripts, people can still write to the site's owner. */
const scriptOf = (page: string) => (page.startsWith('community') ? 'community' : page);
const FILLED_BY_SCRIPT: ReadonlySet<string> = new Set(['community', 'desktop-signin']);

const scripts = () => readdirSync(SITE).filter((name) => existsSync(join(SITE, name, 'index.ts')));
const pages = () =>
  readdirSync(PAGES)
    .filter((file) => file.endsWith('.html'))
    .map((file) => basename(file, '.html'))
    .filter((name) => name !== FRAME)
    .filter((name) => !FILLED_BY_SCRIPT.has(scriptOf(name)) || scripts().includes(scriptOf(name)));

/** What leads to a room that this site hasn't got. */
function withoutDeadLinks(page: string): string {
  const there = new Set(scripts());
  return page.replace(
    /<(\w+) data-needs="([\w-]+)"([\s\S]*?<\/\1>)/g,
    (_, tag: string, needs: string, rest: string) => (there.has(needs) ? `<${tag}${rest}` : ''),
  );
}

function scriptsOf(page: string): string {
  const there = scripts();
  const own = scriptOf(page);
  const wanted =
    page === ALONE ? [page] : [...new Set([own, ...EVERYWHERE.filter((name) => name !== 'community')])];
  const about = (name: string) => {
    if (name !== 'visits') return '';
    const to = process.env['VITE_VISITS'];
    return `${to ? ` data-to="${to}"` : ''}${page === '404' ? ' data-nf' : ''}`;
  };
  return wanted
    .filter((name) => there.includes(name))
    .map((name) => `<script type="module" src="/${name}.js"${about(name)}></script>\n`)
    .join('');
}

/** Puts pages into their frame, and tells the editor which scripts there are. */
function frames(isServed: boolean): Plugin {
  const pageOf = (file: string) => (resolve(file, '..') === PAGES ? basename(file, '.html') : null);
  return {
    name: 'frame of pages',
    transformIndexHtml: {
      order: 'pre',
      handler(text, { filename }) {
        if (!pageOf(filename)) return withoutDeadLinks(text);
        const [, head = '', body = ''] = /^([\s\S]*?)(<main[\s\S]*)$/.exec(text) ?? [];
        const framed = readFileSync(join(PAGES, `${FRAME}.html`), 'utf8')
          .replace('<!-- head -->', () => head.trim())
          .replace('<!-- page -->', () => body.trim())
          .replace('./site.css', (path) => (isServed ? '/src/site/pages/site.css' : path));
        return withoutDeadLinks(framed);
      },
    },
  };
}

function scriptTags(): Plugin {
  return {
    name: 'scripts of pages',
    transformIndexHtml: {
      order: 'post',
      handler(text, { filename }) {
        if (resolve(filename, '..') === PAGES) {
          return text.replace('</body>', () => `${scriptsOf(basename(filename, '.html'))}</body>`);
        }
        const later = EVERYWHERE.filter((name) => scripts().includes(name)).map((name) => `/${name}.js`);
        return text.replace(
          '</head>',
          () => `<meta name="later-scripts" content="${later.join(' ')}">\n</head>`,
        );
      },
    },
  };
}

/** For `npm run dev`: the pages and scripts under the addresses that they have on the finished site. */
function served(): Plugin {
  return {
    name: 'pages while developing',
    apply: 'serve',
    configureServer(server) {
      server.middlewares.use(async (request, response, next) => {
        const [, name = '', ending] = /^\/([\w-]+)(\.js)?(?:\?|$)/.exec(request.url ?? '') ?? [];
        if (ending && scripts().includes(name)) request.url = `/src/site/${name}/index.ts`;
        if (ending || !pages().includes(name)) return next();
        const file = join(PAGES, `${name}.html`);
        const page = await server.transformIndexHtml(
          `/src/site/pages/${name}.html`,
          readFileSync(file, 'utf8'),
        );
        response.setHeader('Content-Type', 'text/html; charset=utf-8');
        response.end(page);
      });
    },
  };
}

/** `shared` makes the plugins that all pages need; `settings` is what both builds have in common. */
export function sitePages(shared: () => Plugin[], settings: UserConfig): Plugin[] {
  return [
    frames(true),
    scriptTags(),
    served(),
    {
      name: 'build of other pages',
      apply: 'build',
      async writeBundle({ dir = 'dist/site' }) {
        const names = scripts();
        const output = settings.build?.rolldownOptions?.output;
        await build({
          ...settings,
          configFile: false,
          root: PAGES,
          envDir: resolve('.'),
          publicDir: resolve('public'),
          logLevel: 'warn',
          plugins: [frames(false), ...shared(), scriptTags()],
          build: {
            ...settings.build,
            outDir: resolve(dir),
            emptyOutDir: false,
            copyPublicDir: false,
            rolldownOptions: {
              ...settings.build?.rolldownOptions,
              input: {
                ...Object.fromEntries(names.map((name) => [name, join(SITE, name, 'index.ts')])),
                ...Object.fromEntries(pages().map((name) => [`page-${name}`, join(PAGES, `${name}.html`)])),
              },
              output: {
                ...(Array.isArray(output) ? output[0] : output),
                entryFileNames: ({ name }) => (names.includes(name) ? '[name].js' : 'lib/[name].[hash].js'),
              },
            },
          },
        });
      },
    },
  ];
}
