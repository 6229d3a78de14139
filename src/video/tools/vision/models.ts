/** The two small models that find people and faces. They come with the program. */
import type { FaceDetector, ImageSegmenter } from '../../../models';
import { redrawSoon } from '../../core';

interface Models {
  seg: ImageSegmenter;
  face: FaceDetector;
}
export type VisionRole = keyof Models;

/** What is loaded, what is on its way, and what couldn't be had last time. */
export const MP: {
  seg: ImageSegmenter | null;
  face: FaceDetector | null;
  readonly loading: { [R in VisionRole]?: Promise<Models[R] | null> };
  readonly failed: { [R in VisionRole]?: boolean };
} = { seg: null, face: null, loading: {}, failed: {} };

const load = async (role: VisionRole) => (await import('./loaders'))[role]();

/** A model, or none when it can't be had; the next call then tries again. */
export function mpLoad<R extends VisionRole>(role: R): Promise<Models[R] | null> {
  const { loading, failed } = MP as { loading: Partial<Record<VisionRole, unknown>>; failed: typeof MP.failed };
  loading[role] ??= load(role).then(
    (model) => {
      Object.assign(MP, { [role]: model });
      failed[role] = false;
      // What was drawn without it.
      redrawSoon();
      return model;
    },
    () => {
      failed[role] = true;
      delete loading[role];
      return null;
    },
  );
  return loading[role] as Promise<Models[R] | null>;
}
