/** Photos as the camera has measured them: they are developed, and then open like any picture. */
import { later, publish } from '../../../shell';
import { designFiles } from '../../core';

const ENDINGS = 'cr2,cr3,nef,nrw,arw,srf,sr2,dng,raf,orf,rw2,pef,srw,x3f,3fr,iiq,rwl,kdc,mrw'.split(',');

export const isRawFile = ({ name }: Pick<File, 'name'>) =>
  ENDINGS.includes(name.slice(name.lastIndexOf('.') + 1).toLowerCase());

/** For those who choose files. */
export const RAW_FILES = ENDINGS.map((ending) => `.${ending}`).join();

const raw = later(() => import('./open'));
const developRawFiles = raw.fn('developRawFiles');
export const rawAsPicture = raw.fn('rawAsPicture');

export function installRaw(): void {
  designFiles.add({
    id: 'camera raw',
    order: 300,
    accept: RAW_FILES,
    takes: isRawFile,
    open: async (files, openPictures) => openPictures(await developRawFiles(files)),
  });
  publish('__velmoranImage', { imRawPreview: raw.fn('imRawPreview') });
}
