/** All that is loaded when somebody comes to the community. */
import { lutChart } from './colour-table';
import { openPanel } from './panel';
import { SOURCES } from './sources';
import { USE } from './use';

export { mount, openPanel, shareItem } from './panel';
export { review } from './review';

/** For scripts beside ours. */
export const offered = { open: openPanel, USE, SOURCES, lutChart };
