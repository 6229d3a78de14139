/**
 * Writes "licences.txt" beside the finished site: the licence of every package that the site contains a piece of,
 * taken from the package itself. The folder "licence-texts" has those of fonts, icons and recorded notes, and of
 * packages that bring none: by the name of the package, or of a licence that is the same for all.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Plugin } from 'vite';

const TEXTS = resolve(import.meta.dirname, 'licence-texts');
/** Parts of every build that come without a package. */
const ALWAYS = ['Fonts', 'Instrument notes', 'Lucide icons'];

interface PackageFacts {
  name: string;
  version: string;
  license?: string;
}

/** The folder of the package that a file belongs to. */
function packageOf(file: string): string | null {
  return /^(?:.*\/)?node_modules\/(?:@[^/]+\/)?[^/]+(?=\/)/.exec(file.replaceAll('\\', '/'))?.[0] ?? null;
}

function describe(folder: string): { title: string; text: string | null } {
  const facts = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8')) as PackageFacts;
  const own = readdirSync(folder).find((name) => /^(licen[cs]e|copying)/i.test(name));
  const kept = [facts.name.replace('/', ' '), facts.license].map((name) => join(TEXTS, `${name}.txt`));
  const file = own ? join(folder, own) : kept.find((text) => existsSync(text));
  return {
    title: `${facts.name} ${facts.version} (${facts.license ?? 'see below'})`,
    text: file ? readFileSync(file, 'utf8') : null,
  };
}

/** One plugin for the page and one for its workers, which are built apart; the page's writes the file. */
export function licences(): { page: Plugin; workers: Plugin } {
  const folders = new Set<string>();
  const collect: Plugin['generateBundle'] = (_, bundle) => {
    for (const output of Object.values(bundle)) {
      for (const file of output.type === 'chunk' ? output.moduleIds : output.originalFileNames) {
        const folder = packageOf(file);
        if (folder) folders.add(resolve(folder.replace('\0', '')));
      }
    }
  };
  return {
    workers: { name: 'licences of workers', generateBundle: collect },
    page: {
      name: 'licences',
      apply: 'build',
      generateBundle(options, bundle, isWrite) {
        collect.call(this, options, bundle, isWrite);
        const packages = [...folders].map(describe).sort((a, b) => a.title.localeCompare(b.title));
        const missing = packages.filter(({ text }) => !text).map(({ title }) => title);
        if (missing.length > 0) {
          this.warn(`No licence text for ${missing.join(', ')}. Put one into build/licence-texts.`);
        }
        const others = ALWAYS.map((name) => ({
          title: name,
          text: readFileSync(join(TEXTS, `${name}.txt`), 'utf8'),
        }));
        const chapters = [...packages, ...others].map(
          ({ title, text }) => `${title}\n${'='.repeat(title.length)}\n\n${text?.trim() ?? ''}\n`,
        );
        this.emitFile({
          type: 'asset',
          fileName: 'licences.txt',
          source: `Velmoran contains work of others, under these licences.\n\n\n${chapters.join('\n\n')}`,
        });
      },
    },
  };
}
