/** What people share, and how it is told of. */
import { counted, formatTime } from '../../base';

export const KINDS = ['design', 'image', 'sound', 'beat', 'melody', 'look'] as const;
export type Kind = (typeof KINDS)[number];

export const KIND_NAMES: Readonly<Record<Kind, readonly [one: string, many: string]>> = {
  design: ['Design', 'Designs'],
  image: ['Picture', 'Pictures'],
  sound: ['Sound', 'Sounds'],
  beat: ['Beat', 'Beats'],
  melody: ['Melody', 'Melodies'],
  look: ['Colour look', 'Colour looks'],
};

/** Each editor's name as its "Send to" button has it, and what is of use there. */
export const CTX_KINDS: ReadonlyMap<string, readonly Kind[]> = new Map([
  ['image', ['design', 'image']],
  ['video', ['sound', 'image', 'look']],
  ['audio', ['sound']],
  ['mix', ['sound']],
  ['song', ['sound']],
  ['beats', ['beat', 'sound']],
  ['keys', ['melody']],
] as const);

export function sizeText(bytes: number): string {
  // A beat has some hundred bytes, but it isn't nothing.
  const size = bytes > 0 ? Math.max(0.1, bytes / 1e6) : 0;
  return `${size >= 10 ? Math.round(size) : size.toFixed(1)} MB`;
}

/** Nothing for sounds of unknown length. */
export const lengthText = (seconds = 0) => (seconds > 0 ? formatTime(Math.round(seconds), 0) : '');

const DAY_MS = 86_400_000;

export function ageText(at: number, now = Date.now()): string {
  const days = Math.floor((now - at) / DAY_MS);
  if (days < 1) return 'today';
  if (days < 2) return 'yesterday';
  if (days < 30) return `${days} days ago`;
  return new Date(at).toLocaleDateString('en-GB', { day: 'numeric', month: 'short', year: 'numeric' });
}

export const usesText = (uses: number) => (uses > 0 ? `used ${counted(uses, 'time')}` : '');

/** A name in another direction of writing would take the words and numbers beside it out of their order. */
export const apart = (name: string) => `\u2068${name}\u2069`;

export const joined = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join(' · ');
