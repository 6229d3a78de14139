/** What the page loads when: a limit for what comes at the start, and a list of what may follow when the page rests. */
import { readdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Plugin, Rolldown } from 'vite';

/** In compressed bytes of script: what a visitor waits for before anything can be pressed. */
const START_LIMIT = 300_000;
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

export function startLimit(): Plugin {
  return {
    name: 'limit for the start page',
    apply: 'build',
    generateBundle(_, bundle) {
      const entry = Object.values(bundle).find((output) => output.type === 'chunk' && output.isEntry);
      if (!entry) return;
      let size = 0;
      for (const name of withImports(bundle, entry.fileName)) {
        const chunk = bundle[name];
        if (chunk?.type === 'chunk') size += gzipSync(chunk.code, { level: 9 }).length;
      }
      if (size <= START_LIMIT) return;
      const [is, may] = [size, START_LIMIT].map((bytes) => `${Math.round(bytes / 1000)} KB`);
      this.error(
        `The start page loads ${is} of compressed script, and may load ${may}. Load what isn't needed there at its first use: see "a large room" in the README.`,
      );
    },
  };
}

/** Writes "ahead.json": the addresses of all scripts and styles that the program loads later, small ones first. */
export function aheadList(): Plugin {
  return {
    name: 'list of what is fetched ahead',
    apply: 'build',
    writeBundle({ dir = '.' }) {
      const files = readdirSync(join(dir, 'lib'))
        .filter((name) => /\.(js|css)$/.test(name))
        .map((name) => ({ name, size: statSync(join(dir, 'lib', name)).size }))
        .filter(({ size }) => size <= AHEAD_LIMIT)
        .sort((a, b) => a.size - b.size);
      writeFileSync(join(dir, 'ahead.json'), JSON.stringify(files.map(({ name }) => `/lib/${name}`)));
    },
  };
}
