/** Layouts, which the room with the templates brings. */
import { type Row, table } from '../../../shell';
import type { DesignLayout } from '../types';

/** Ways to lay out a page by itself, by name. */
export const IM_LAYOUTS = table<Row & { make: DesignLayout }>('IM_LAYOUTS');
