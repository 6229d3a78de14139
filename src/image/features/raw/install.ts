/** Photos as the camera has measured them: they are developed, and then open like any picture. */
import { later, publish } from '../../../shell';
import { designFiles } from '../../core';

const ENDINGS = 'cr2,cr3,nef,nrw,arw,srf,sr2,dng,raf,orf,rw2,pef,srw,x3f,3fr,iiq,rwl,kdc,mrw'.split(',');

export const isRawFile = ({ name }: Pick<File, 'name'>) =>
  ENDINGS.includes(name.slice(name.lastIndexOf('.') + 1).toLowerCase());

const raw = later(() => import('./open'));
const developRawFiles = raw.fn('developRawFiles');

export function installRaw(): void {
  designFiles.add({
    id: 'camera raw',
    order: 300,
    accept: ENDINGS.map((ending) => `.${ending}`).join(),
    takes: isRawFile,
    open: async (files, openPictures) => openPictures(await developRawFiles(files)),
  });
  publish('__velmoranImage', { imRawPreview: raw.fn('imRawPreview') });
}
