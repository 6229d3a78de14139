/** Writes the page's Content-Security-Policy into the page itself, so that it holds on every host. */
import { createHash } from 'node:crypto';
import type { Plugin } from 'vite';
import { SCRIPT_SOURCES } from '../src/shell/script-sources.ts';

const INLINE_SCRIPT = /<script>([\s\S]*?)<\/script>/g;

export function scriptPolicy(): Plugin {
  return {
    name: 'script policy',
    transformIndexHtml: {
      order: 'post',
      handler(page) {
        // The page's own inline scripts are known by their content, in which browsers see no Windows line ends.
        const inline = [...page.replaceAll('\r\n', '\n').matchAll(INLINE_SCRIPT)].map(
          ([, script]) => `'sha256-${createHash('sha256').update(script!).digest('base64')}'`,
        );
        const policy = [
          // Codecs are WebAssembly, also where the page itself has to do the work of a thread.
          ['script-src', "'self'", "'wasm-unsafe-eval'", ...inline, ...SCRIPT_SOURCES],
          // Some codecs make their threads from their own text.
          ['worker-src', "'self'", 'blob:'],
          ['object-src', "'none'"],
          ['base-uri', "'none'"],
        ];
        const content = policy.map((directive) => directive.join(' ')).join('; ');
        return page.replace(
          '<meta charset="utf-8">',
          (charset) => `${charset}\n<meta http-equiv="Content-Security-Policy" content="${content}">`,
        );
      },
    },
  };
}
