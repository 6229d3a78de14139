/** Runs in the page: a Photoshop file as its library alone reads it, in ms. */
import { readPsd } from 'ag-psd';

export async function read(file: File): Promise<number> {
  const began = performance.now();
  readPsd(await file.arrayBuffer(), { useImageData: true, skipThumbnail: true, skipCompositeImageData: true });
  return performance.now() - began;
}
