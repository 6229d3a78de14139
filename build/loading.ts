/** What the page loads when: a limit for what comes at the start, and a list of what may follow when the page rests. */
import { readdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Plugin, Rolldown } from 'vite';

/** In compressed bytes of script: what a visitor waits for before anything can be pressed. */
const START_LIMIT = 110_000;
/** Larger files belong to models, which need much more than their script. */
const AHEAD_LIMIT = 1_000_000;

/** A chunk and all that the browser must have before it can run it. */
function withImports(bundle: Rolldown.OutputBundle, name: string, found = new Set<string>()): Set<string> {
  const chunk = bundle[name];
  if (chunk?.type !== 'chunk' || found.has(name)) return found;
  found.add(name);
  for (const other of chunk.imports) withImports(bundle, other, found);
  return found;
}

/** The page's own script. */
const entryOf = (bundle: Rolldown.OutputBundle) =>
  Object.values(bundle).find((output) => output.type === 'chunk' && output.isEntry) as Rolldown.OutputChunk;

export function startLimit(): Plugin {
  return {
    name: 'limit for the start page',
    apply: 'build',
    generateBundle(_, bundle) {
      let size = 0;
      for (const name of withImports(bundle, entryOf(bundle).fileName)) {
        const chunk = bundle[name];
        if (chunk?.type === 'chunk') size += gzipSync(chunk.code, { level: 9 }).length;
      }
      if (size <= START_LIMIT) return;
      const [is, may] = [size, START_LIMIT].map((bytes) => `${Math.round(bytes / 1000)} KB`);
      this.error(
        `The start page loads ${is} of compressed script, and may load ${may}. Load what isn't needed there at its first use: see "a large room" in CONTRIBUTING.md.`,
      );
    },
  };
}

/** The files of the editors, and all else that the start page leads to. */
function nextFiles(bundle: Rolldown.OutputBundle): Set<string> {
  const scripts = new Set<string>();
  for (const name of entryOf(bundle).dynamicImports) withImports(bundle, name, scripts);
  const styles = [...scripts].flatMap((name) => [
    ...((bundle[name] as { viteMetadata?: { importedCss: Set<string> } }).viteMetadata?.importedCss ?? []),
  ]);
  return new Set([...scripts, ...styles]);
}

/**
 * Writes "ahead.json": the addresses of all scripts and styles that the program loads later. The editors come first, then
 * small ones before large ones.
 */
export function aheadList(): Plugin {
  return {
    name: 'list of what is fetched ahead',
    apply: 'build',
    writeBundle({ dir = '.' }, bundle) {
      const next = nextFiles(bundle);
      const files = readdirSync(join(dir, 'lib'))
        .filter((name) => /\.(js|css)$/.test(name))
        .map((name) => `lib/${name}`)
        .map((name) => ({ name, size: statSync(join(dir, name)).size, isNext: next.has(name) }))
        .filter(({ size }) => size <= AHEAD_LIMIT)
        .sort((a, b) => Number(b.isNext) - Number(a.isNext) || a.size - b.size);
      writeFileSync(join(dir, 'ahead.json'), JSON.stringify(files.map(({ name }) => `/${name}`)));
    },
  };
}
