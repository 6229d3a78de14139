/** How the texts of shorts look. */
import type { LookFields } from '../text-look';

export interface ShortsLook extends Required<Pick<LookFields, 'font' | 'weight' | 'color'>> {
  readonly name: string;
  readonly style: 'outline' | 'neon' | 'shadow';
  readonly outline?: string;
  /** The accent, and what is written on it. */
  readonly acc: string;
  readonly accInk: string;
  /** The look of the clips, and by how many stops they are darker: texts without an outline need that. */
  readonly fx: string;
  readonly darker?: number;
  /** Box and ink of the title; without them it is written in the accent. */
  readonly titleBox?: readonly [box: string, ink: string];
}

export const SHORTS_LOOKS = {
  classic: {
    name: 'Classic',
    font: 'g:Montserrat',
    weight: 900,
    style: 'outline',
    outline: '#000000',
    color: '#ffffff',
    acc: '#ffd23f',
    accInk: '#111111',
    fx: 'vivid',
    titleBox: ['#ffd23f', '#111111'],
  },
  bold: {
    name: 'Bold',
    font: 'g:Anton',
    weight: 400,
    style: 'outline',
    outline: '#000000',
    color: '#ffffff',
    acc: '#ff2d55',
    accInk: '#ffffff',
    fx: 'vivid',
    titleBox: ['#ff2d55', '#ffffff'],
  },
  neon: {
    name: 'Neon',
    font: 'g:Orbitron',
    weight: 800,
    style: 'neon',
    color: '#5ef0ff',
    acc: '#ff4fd8',
    accInk: '#ffffff',
    fx: 'moody',
    darker: 0.9,
  },
  clean: {
    name: 'Clean',
    font: 'g:Poppins',
    weight: 800,
    style: 'shadow',
    color: '#ffffff',
    acc: '#ffffff',
    accInk: '#111111',
    fx: 'bright',
    darker: 0.5,
    titleBox: ['rgba(12,14,18,0.82)', '#ffffff'],
  },
} as const satisfies Record<string, ShortsLook>;

export type ShortsLookKey = keyof typeof SHORTS_LOOKS;

export const isLook = (key: string | undefined): key is ShortsLookKey =>
  key !== undefined && Object.hasOwn(SHORTS_LOOKS, key);

export const lookOf = (key: string | undefined): ShortsLook => SHORTS_LOOKS[isLook(key) ? key : 'classic'];
