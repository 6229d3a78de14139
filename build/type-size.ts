/**
 * Whoever has set a larger type in the browser gets it here. Style sheets say pixels, as at the usual size of 16; what
 * goes with the type becomes rem: fonts, the heights of controls and bars, columns, and the windows for which a layout is made.
 */
import type { CSSOptions } from 'vite';

const USUAL = 16;
const OF_TYPE =
  /^(font|font-size|grid-template|grid-template-columns|--t-\d+|--h|--h-\w+|--top|--fbar|--lab|--val|--heads|--props)$/;

const inRem = (value: string) =>
  value.replace(/\b([\d.]+)px/g, (_, pixels: string) => `${Number(pixels) / USUAL}rem`);

export const typeSize: CSSOptions = {
  postcss: {
    plugins: [
      {
        postcssPlugin: 'type size',
        OnceExit(sheet) {
          sheet.walkAtRules('media', (rule) => {
            rule.params = inRem(rule.params);
          });
          sheet.walkDecls(OF_TYPE, (declaration) => {
            declaration.value = inRem(declaration.value);
          });
        },
      },
    ],
  },
};
