/** What the page knows of the image editor before anybody has opened it. */
import { arrive, fileTakers, isPicture, publish, views, wing } from '../shell';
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
    words:
      'photo picture draw paint brush text write words on a photo convert compress smaller rotate flip heic jpeg to jpg png to jpg webp to jpg webp to png svg tiff raw pdf jpg too big make a meme draw on a picture sticker layers rotate a photo rotate a picture flip picture mirror extend a photo free photos',
  });
  fileTakers.add({
    id: 'image',
    suits: (files) => files.every(isPicture),
    open: image.fn('takeFiles'),
    drop: image.fn('imOpenFiles'),
    keepsPictures: true,
  });
  addImageTools(image);
  openRoomLink();
}

/** A link to a design that several people edit. Its code is the key to it, so it leaves the address at once. */
function openRoomLink(): void {
  const code = new URLSearchParams(location.search).get('edit') ?? '';
  if (!/^[a-z0-9]{20,40}$/.test(code)) return;
  history.replaceState(history.state, '', `${location.pathname}#image`);
  // The page shows its first view when all rooms have added their rows.
  queueMicrotask(async () => {
    await arrive('image');
    await image.fn('imJoin')(code);
  });
}
