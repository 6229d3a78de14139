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

const load = async <R extends VisionRole>(role: R) => (await import('./loaders'))[role]() as Promise<Models[R]>;

/** A model, or none when it can't be had; the next call then tries again. After a reset of the graphics card it is another one. */
export function mpLoad<R extends VisionRole>(role: R): Promise<Models[R] | null> {
  const { loading, failed } = MP as { loading: Partial<Record<VisionRole, unknown>>; failed: typeof MP.failed };
  const take = (model: Models[R] | null) => {
    delete loading[role];
    failed[role] = !model;
    const isNew = model !== MP[role];
    Object.assign(MP, { [role]: model });
    // What was drawn without it.
    if (model && isNew) redrawSoon();
    return model;
  };
  loading[role] ??= load(role).then(take, () => take(null));
  return loading[role] as Promise<Models[R] | null>;
}
