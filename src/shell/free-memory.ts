/**
 * Gives back the memory behind an array at once, which can't be read any more: browsers let large ones that follow each
 * other pile up for a while. Only what leaves the page in a message is freed; nobody receives this one.
 */
export function freeMemory({ buffer }: ArrayBufferView): void {
  const { port1, port2 } = new MessageChannel();
  port2.close();
  port1.postMessage(null, [buffer as ArrayBuffer]);
  port1.close();
}
