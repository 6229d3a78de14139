/** How bright the pixel that begins at this place looks, from 0 to 255. */
export function lumaAt(data: Uint8ClampedArray, at: number): number {
  return 0.299 * data[at]! + 0.587 * data[at + 1]! + 0.114 * data[at + 2]!;
}
