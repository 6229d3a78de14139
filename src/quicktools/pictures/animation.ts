/** Only the first picture of an animation is kept, which people have to be told. */
const MAY_MOVE = /^image\/(gif|webp|png|avif)$/;

/** Whether a picture moves, as far as the browser can tell. */
export async function isAnimated(file: File): Promise<boolean> {
  if (!MAY_MOVE.test(file.type) || !('ImageDecoder' in globalThis)) return false;
  const decoder = new ImageDecoder({ data: await file.arrayBuffer(), type: file.type });
  try {
    await decoder.tracks.ready;
    return decoder.tracks.selectedTrack?.animated ?? false;
  } catch {
    return false;
  } finally {
    decoder.close();
  }
}
