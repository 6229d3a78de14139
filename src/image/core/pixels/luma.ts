/** How bright the pixel that begins at this place looks, from 0 to 255. */
import { greyOf } from '../../../shell';
export function lumaAt(data: Uint8ClampedArray, at: number): number {
  return greyOf(data[at]!, data[at + 1]!, data[at + 2]!);
}
