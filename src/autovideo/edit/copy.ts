/** Long edits of the open video work on a copy: until they are done, and whatever goes wrong, it stays as it was. */
import {
  applySnapshot,
  edit,
  releaseMedia,
  takeSnapshot,
  type UndoSnapshot,
  type VideoDocument,
  VX,
} from '../../video/core';

/** The open video once more, with items of its own. */
export function copyOfOpen(): VideoDocument {
  const held = JSON.parse(takeSnapshot()) as Partial<VideoDocument>;
  return { ...VX, ...held, media: new Map(VX.media) };
}

/** Puts the copy in the open video's place, as one step to undo. */
export function putInPlace(copy: VideoDocument): void {
  const state: UndoSnapshot = takeSnapshot(copy);
  edit(() => {
    for (const [id, media] of copy.media) VX.media.set(id, media);
    applySnapshot(state);
    Object.assign(VX, { sel: null, msel: [] });
  });
}

/** Gives back the files that only the copy has. */
export function dropCopy(copy: VideoDocument): void {
  for (const [id, media] of copy.media) if (!VX.media.has(id)) releaseMedia(media);
}
