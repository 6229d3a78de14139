/** What page scripts call of the library. It comes with the first editor that offers it. */
import { publish } from '../shell';
import { libRender, MUSIC, SFX } from './made';

export function install(): void {
  publish('__lib', { render: libRender, SFX, MUSIC });
}
