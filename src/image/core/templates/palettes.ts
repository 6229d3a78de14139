/** Colours and fonts that go together. Designs that make themselves pick rows by their number: only add to them. */
import type { DesignPalette, FontPair, GradientFill } from '../types';

/**
 * Four of the five are plain strings, so two that change places still compile and only show in the
 * finished design.
 */
const palette = (bg: GradientFill, fg: string, ac: string, ac2: string, mu: string): DesignPalette => ({
  bg,
  fg,
  ac,
  ac2,
  mu,
});
const gradient = (a: string, b: string, ang: number): GradientFill => ({ a, b, ang });

/**
 * The place in the list is the row's number, counted from 0: the violet and pink gradient is row
 * 2, and a row put in above it would make it 3. Rows 2, 6 and 10 have a gradient as `bg`, the
 * others a single colour, so readers must take both.
 */
export const BASE_PALETTES: DesignPalette[] = [
  palette('#0f172a', '#ffffff', '#f59e0b', '#fbbf24', '#cbd5e1'),
  palette('#fef3c7', '#1f2937', '#dc2626', '#f97316', '#57534e'),
  palette(gradient('#7c3aed', '#db2777', 135), '#ffffff', '#fde047', '#ffffff', '#fae8ff'),
  palette('#ecfdf5', '#064e3b', '#059669', '#34d399', '#047857'),
  palette('#111111', '#f5f5f5', '#e3c58c', '#c9a14a', '#a3a3a3'),
  palette('#fff1f2', '#881337', '#e11d48', '#fb7185', '#9f1239'),
  palette(gradient('#0ea5e9', '#6366f1', 160), '#ffffff', '#a5f3fc', '#ffffff', '#e0f2fe'),
  palette('#f8fafc', '#0f172a', '#2563eb', '#60a5fa', '#475569'),
  palette('#1c1917', '#fafaf9', '#84cc16', '#bef264', '#a8a29e'),
  palette('#fff7ed', '#431407', '#ea580c', '#fb923c', '#9a3412'),
  palette(gradient('#f97316', '#facc15', 120), '#1c1917', '#1c1917', '#ffffff', '#431407'),
  palette('#e0e7ff', '#1e1b4b', '#4f46e5', '#818cf8', '#3730a3'),
  palette('#14532d', '#f0fdf4', '#facc15', '#bbf7d0', '#bbf7d0'),
  palette('#fdf4ff', '#3b0764', '#a21caf', '#e879f9', '#6b21a8'),
];

/**
 * Each family is followed by its own weight. Anton, Bebas Neue and Archivo Black come in 400
 * alone, so a higher number would only have the browser thicken them.
 */
export const BASE_FONT_PAIRS: FontPair[] = [
  ['Montserrat', 900, 'Inter', 500],
  ['Anton', 400, 'Inter', 500],
  ['Playfair Display', 700, 'Lato', 400],
  ['Bebas Neue', 400, 'Montserrat', 500],
  ['Poppins', 800, 'Poppins', 400],
  ['DM Serif Display', 400, 'Work Sans', 400],
  ['Archivo Black', 400, 'Archivo', 400],
  ['Fredoka', 700, 'Nunito', 600],
  ['Space Grotesk', 700, 'Space Grotesk', 400],
  ['Cormorant Garamond', 700, 'Montserrat', 500],
  ['Oswald', 700, 'Roboto', 400],
  ['Abril Fatface', 400, 'Lato', 400],
];
