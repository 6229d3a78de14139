/** What the page knows of the image editor before anybody has opened it. */
import { fileTakers, isPicture, publish, views, wing } from '../shell';
import { addImageTools } from './tools';

const image = wing(() => import('./wing'));

export function addImageRows(): void {
  // Page scripts look for the object itself; its members come with the wing.
  publish('__velmoranImage', {});
  views.add({
    id: 'image',
    wing: image,
    tip: (touch) =>
      `Start from a size or a template, or open a photo. Double-${touch ? 'tap' : 'click'} any text to change it.`,
    sample: { label: 'Try a sample photo', beside: 'imOpenB' },
    words: 'photo picture',
  });
  fileTakers.add({
    id: 'image',
    suits: (files) => files.every(isPicture),
    open: image.fn('takeFiles'),
    drop: image.fn('imOpenFiles'),
    keepsPictures: true,
  });
  addImageTools(image);
}
