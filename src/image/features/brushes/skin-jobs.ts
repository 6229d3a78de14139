/*
 * Smooths the part of a photo around one face and hands back a bitmap, using up the one it is
 * given.
 */
import { transfer } from '../../../shell';
import type { Box } from '../../core';
import { smoothSkin } from './smooth-skin';

const STRENGTH = 0.85;

export const skinJobs = {
  async smooth({ part, face }: { part: ImageBitmap; face: Box }): Promise<ImageBitmap> {
    const smooth = await createImageBitmap(smoothSkin(part, face, STRENGTH));
    part.close();
    return transfer(smooth, [smooth]);
  },
};
