/*
 * Adds transitions, particles and the sticker entry to the editor, and lets import take photos
 * that the usual way can't read. The dialog and the converter load when first needed.
 */
import * as v from 'valibot';
import { isCancel, isPicture, isUnreachable, later } from '../../../shell';
import { importMedia, itemFields, TRANSITIONS, textMenu } from '../../core';
import { installParticles } from './particle-layer';
import { MORE_TRANSITIONS } from './transitions';

const dialog = later(() => import('./stickers-dialog'));
const phonePhoto = later(() => import('./phone-photo'));

export function installPictures(): void {
  TRANSITIONS.add(...MORE_TRANSITIONS);
  itemFields.add({ id: 'motion', schema: v.string() });
  installParticles();
  importMedia.extend('photos of phones', (next) => async (file, id) => {
    try {
      return await next(file, id);
    } catch (error) {
      // Converting can't help after a cancel, or with an empty file or one that isn't a picture.
      if (isCancel(error) || file.size === 0 || !isPicture(file)) throw error;
      const { asJpeg } = await phonePhoto.quietly();
      const photo = await asJpeg(file).catch((other) => {
        // The first error tells more about the file, unless the converter couldn't be reached.
        throw isUnreachable(other) ? other : error;
      });
      return next(photo, id);
    }
  });
  textMenu.add({
    id: 'sticker',
    order: 300,
    group: 'shapes',
    icon: 'star',
    label: 'Sticker…',
    run: async () => (await dialog()).stickersEffectsDialog(),
  });
}
