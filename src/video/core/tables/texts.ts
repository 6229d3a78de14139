/** What texts can look like. */
import { type Row, table } from '../../../shell';

export interface TextFont extends Row {
  /** A key, or "g:" and the family's name for fonts that are loaded when they are used. */
  readonly id: string;
  readonly label: string;
  /** As CSS and canvases take it, first choice first. */
  readonly families: string;
  /** The weight a text gets with this font; only for loaded ones. */
  readonly weight?: number;
  load?(): Promise<void>;
}

export const TEXT_FONTS = table<TextFont>('TEXT_FONTS', [
  {
    id: 'display',
    label: 'Bold display',
    families: '"Bricolage Grotesque", "Avenir Next", sans-serif',
  },
  { id: 'sans', label: 'Clean sans', families: '"Instrument Sans", system-ui, sans-serif' },
  {
    id: 'bold',
    label: 'Heavy (Impact)',
    families: 'Impact, "Arial Black", "Helvetica Neue", sans-serif',
  },
  { id: 'serif', label: 'Serif', families: 'Georgia, "Times New Roman", serif' },
  { id: 'mono', label: 'Mono', families: '"JetBrains Mono", ui-monospace, monospace' },
]);

/** The families of a text's font. A loaded font that isn't offered any more is still asked for by its name. */
export function textFontStack(font: string | undefined): string {
  const known = TEXT_FONTS.find(font ?? 'display');
  if (known) return known.families;
  const family = /^g:([^"\\]+)$/.exec(font ?? '')?.[1];
  return family ? `"${family}", "Bricolage Grotesque", sans-serif` : TEXT_FONTS.find('display')!.families;
}

export interface ShapeKind extends Row {
  readonly label: string;
}

export const SHAPES = table<ShapeKind>('SHAPES', [
  { id: 'rect', label: 'Box' },
  { id: 'circle', label: 'Circle' },
  { id: 'arrow', label: 'Arrow' },
  { id: 'line', label: 'Line' },
  { id: 'frame', label: 'Frame' },
  { id: 'highlight', label: 'Highlight' },
]);
