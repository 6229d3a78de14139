/*
 * Makes the frame packer a job whose result names its buffer for transfer.
 */
import { buffersOf, transfer } from '../worker-jobs';
import { type GifFrame, gifFrame } from './gif';

export const gifJobs = {
  frame(frame: GifFrame): Uint8Array<ArrayBuffer> {
    const bytes = gifFrame(frame);
    return transfer(bytes, buffersOf([bytes]));
  },
};
