/** Designs on products: a phone, a poster, a T-shirt. */
import { later, publish } from '../../../shell';
import { moreRows, openPhoto } from '../../core';

const mockup = later(() => import('./mockup'));
const mockupDialog = mockup.fn('mockupDialog');

/** For a picture of a design that was made elsewhere. */
export async function startMockup(file: File): Promise<void> {
  if (await openPhoto(file)) await mockupDialog();
}

export function installMockups(): void {
  moreRows.add({
    id: 'mockup',
    order: 140,
    icon: 'image',
    label: 'Put it on a mockup…',
    run: mockupDialog,
  });
  publish('__velmoranImage', { imMockup: mockup.fn('imMockup') });
}
