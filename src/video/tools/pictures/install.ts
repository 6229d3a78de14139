import * as v from 'valibot';
import { later } from '../../../shell';
import { itemFields, TRANSITIONS, textMenu } from '../../core';
import { installParticles } from './particle-layer';
import { MORE_TRANSITIONS } from './transitions';

const dialog = later(() => import('./stickers-dialog'));

export function installPictures(): void {
  TRANSITIONS.add(...MORE_TRANSITIONS);
  itemFields.add({ id: 'motion', schema: v.string() });
  installParticles();
  textMenu.add({
    id: 'sticker',
    order: 300,
    group: 'shapes',
    icon: 'star',
    label: 'Sticker…',
    run: async () => (await dialog()).stickersEffectsDialog(),
  });
}
