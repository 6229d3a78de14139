/** The tab "Photos" begins with the user's own. Free ones to search follow from 200 on. */
import { html } from 'lit-html';
import { icon } from '../../../shell';
import { pickPhotos } from '../store/pick-photos';
import type { LeftSection } from '../tables/panels';

export const PHOTOS: LeftSection = {
  id: 'photos',
  tab: 'photos',
  order: 100,
  title: 'Your photos',
  body: () =>
    html`<button class="btn imwide" id="imUp" @click=${pickPhotos}>${icon('open')}Upload photos</button>`,
};
