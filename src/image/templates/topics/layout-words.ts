/*
 * Ties search words to the layouts by name. The layout records are imported as types only, so this
 * adds no run-time dependency on them, yet the compiler rejects a name that is missing or unknown.
 * LAYS26 is derived from the same object, so there is no second list to keep in step.
 */
import type { BASE_LAYOUTS } from '../layouts';
import type { ADDED_LAYOUTS } from '../layouts/added';

type LayoutName = keyof typeof BASE_LAYOUTS | keyof typeof ADDED_LAYOUTS;

/**
 * What each layout is found by; none can be left out. The catalogue's designs take turns with the layouts in this order.
 */
export const LAYOUT_WORDS: Readonly<Record<LayoutName, string>> = {
  archHero: 'arch boho aesthetic photo minimal',
  blobPhoto: 'blob organic aesthetic photo cute',
  polaroid: 'polaroid scrapbook photo collage handwritten',
  waveCut: 'wave photo modern',
  stickerPop: 'bold fun sticker colorful playful',
  typeStack: 'bold typography text minimal',
  framedElegant: 'elegant classic frame border',
  ticketEvent: 'ticket event',
  ringCircle: 'circle photo modern',
  glassCard: 'photo modern card',
  magazine: 'magazine cover editorial photo',
  tapeCollage: 'collage photo scrapbook tape',
  halfSun: 'sunset retro illustration',
  checklistCard: 'checklist list tips steps',
  splitDiagonal: 'photo split dynamic',
  numberHero: 'number big modern photo',
  swissGrid: 'minimal swiss clean corporate professional',
  neonGlow: 'neon glow dark night',
  centered: 'simple centered',
  left: 'simple',
  photoTop: 'photo',
  photoFull: 'photo full',
  bigNumber: 'number',
  quote: 'quote text',
  blobs: 'blobs colorful',
  border: 'border frame',
  band: 'band',
  list: 'list',
  circlePhoto: 'circle photo',
  split: 'split photo',
};

/**
 * Keys come in the order they are written, as none of them looks like a whole number; such keys
 * would be moved to the front.
 */
export const LAYS26: readonly string[] = Object.keys(LAYOUT_WORDS);
