/**
 * Whether a file can be read. Browsers make one even when there is no room for its bytes, in private windows above all,
 * and only reading it tells.
 */
export async function isReadable(file: Blob): Promise<boolean> {
  try {
    await file.slice(0, 1).arrayBuffer();
    return true;
  } catch {
    return false;
  }
}
