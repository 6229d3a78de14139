/** Layouts that come with the templates. */
import { onClearGround } from '../kit/colours';
import { archHero } from './arch-hero';
import { blobPhoto } from './blob-photo';
import { checklistCard } from './checklist-card';
import { framedElegant } from './framed-elegant';
import { glassCard } from './glass-card';
import { halfSun } from './half-sun';
import { magazine } from './magazine';
import { neonGlow } from './neon-glow';
import { numberHero } from './number-hero';
import { polaroid } from './polaroid';
import { ringCircle } from './ring-circle';
import { splitDiagonal } from './split-diagonal';
import { stickerPop } from './sticker-pop';
import { swissGrid } from './swiss-grid';
import { tapeCollage } from './tape-collage';
import { ticketEvent } from './ticket-event';
import { typeStack } from './type-stack';
import { waveCut } from './wave-cut';

/**
 * The whole record goes through onClearGround in one call, so a layout gets that treatment through
 * its entry here and not in its own file. Keys are shorthand for the imports, so renaming an
 * import renames the key too. A new layout needs both an import and an entry.
 */
export const ADDED_LAYOUTS = onClearGround({
  archHero,
  blobPhoto,
  polaroid,
  waveCut,
  stickerPop,
  typeStack,
  framedElegant,
  ticketEvent,
  ringCircle,
  glassCard,
  magazine,
  tapeCollage,
  halfSun,
  checklistCard,
  splitDiagonal,
  numberHero,
  swissGrid,
  neonGlow,
});
