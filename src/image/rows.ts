/** What the page knows of the image editor before anybody has opened it. */
import { publish, views, wing } from '../shell';

const image = wing(() => import('./wing'));

export function addImageRows(): void {
  // Page scripts look for the object itself; its members come with the wing.
  publish('__velmoranImage', {});
  views.add({ id: 'image', wing: image });
}
