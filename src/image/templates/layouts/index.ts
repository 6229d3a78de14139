/** Ways to lay out a page from its words. What they are made of stands in `kit`. */
import type { DesignLayout } from '../../core';
import { centered } from './centered';

export { type ContactCard, genBusinessCard } from './business-card';
export { type Brand, genLogo } from './logo';
export { GEN_SIZES } from './sizes';

export const BASE_LAYOUTS: Readonly<Record<string, DesignLayout>> = { centered };
