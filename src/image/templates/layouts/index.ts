/** Ways to lay out a page from its words. What they are made of stands in `kit`. */
import { band } from './band';
import { bigNumber } from './big-number';
import { blobs } from './blobs';
import { border } from './border';
import { centered } from './centered';
import { circlePhoto } from './circle-photo';
import { onClearGround } from './kit/colours';
import { left } from './left';
import { list } from './list';
import { photoFull } from './photo-full';
import { photoTop } from './photo-top';
import { quote } from './quote';
import { split } from './split';

export { type ContactCard, genBusinessCard } from './business-card';
export { evenLines, iconPanel } from './kit/layers';
export { type Brand, genLogo } from './logo';
export { GEN_SIZES } from './sizes';

/**
 * Each layout is wrapped so that its palette first goes through `clearGround`; the layouts count
 * on this and don't repeat it. `blobs` calls `centered` directly and hands on the palette it was
 * given, already adjusted. One imported from its own module gets its palette unchanged.
 */
export const BASE_LAYOUTS = onClearGround({
  centered,
  left,
  photoTop,
  photoFull,
  bigNumber,
  quote,
  blobs,
  border,
  band,
  list,
  circlePhoto,
  split,
});
