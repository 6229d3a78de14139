/** The music tools, which are loaded when somebody first needs one. The order is that of their links and rows. */
import type { Wing } from '../shell';

export function install(): void {}

export const views: Wing['views'] = {};
