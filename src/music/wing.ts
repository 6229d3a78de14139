/** The music tools, which are loaded when somebody first needs one. The order is that of their links and rows. */
import './keys/mixer/mixer.css';
import type { Wing } from '../shell';
import { installKeys } from './keys/install';

export function install(): void {
  installKeys();
}

export const views: Wing['views'] = {};
