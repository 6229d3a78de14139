/** Finished pictures of the project, one after the other, for everything that isn't a video. */
import { cancelled } from '../../../shell';
import { compose, drawSurely, exportedDocument, Pictures, prepareRender, type VideoDocument } from '../../core';

export interface RenderedFrame {
  /** Its number, from 0, and how many there are. */
  k: number;
  N: number;
  /** Holds the frame until the next one is asked for. */
  g: OffscreenCanvasRenderingContext2D;
  /** Seconds of the project. */
  T: number;
}

/** At least one frame. Fails with "cancel" once `isCancelled` says so. */
export async function* renderFrames(
  from: number,
  to: number,
  fps: number,
  width: number,
  height: number,
  isCancelled: () => boolean = () => false,
  project: VideoDocument = exportedDocument(),
): AsyncGenerator<RenderedFrame, void, undefined> {
  await prepareRender(project);
  const g = new OffscreenCanvas(width, height).getContext('2d', { alpha: false, willReadFrequently: true });
  if (!g) throw new Error('The picture is too large for this browser.');
  const N = Math.max(1, Math.round((to - from) * fps));
  const pictures = new Pictures(project);
  try {
    for (let k = 0; k < N; k++) {
      if (isCancelled()) throw cancelled();
      const T = from + k / fps;
      const shown = await pictures.at(T);
      await drawSurely(() => compose(g, width, height, T, shown, project));
      yield { k, N, g, T };
    }
  } finally {
    pictures.close();
  }
}

/** The project's picture at a time. */
export async function frameCanvasAt(t: number, width: number, height: number): Promise<OffscreenCanvas | null> {
  for await (const { g } of renderFrames(t, t + 0.001, 1000, width, height)) return g.canvas;
  return null;
}
