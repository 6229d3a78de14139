/**
 * Gives back the memory behind an array at once, which can't be read any more. Browsers would keep it for a while, and
 * large arrays that follow each other add up.
 */
export function freeMemory({ buffer }: ArrayBufferView): void {
  (buffer as ArrayBuffer & { transfer?(length: number): ArrayBuffer }).transfer?.(0);
}
