/** Small grey pictures to follow movement in: of one clip, or of the whole frame. */
import { Failure, greyOf } from '../../../shell';
import {
  compose,
  mediaOf,
  type OverlayClip,
  openFrameSource,
  type Picture,
  Pictures,
  prepareRender,
  rateAt,
  srcTime,
  type TimelineClip,
  type VideoDocument,
  visibleAt,
} from '../../core';
import { greyMaker } from './away';
import { hasGreyPlane } from './grey-frame';
import type { Grey } from './search';

export interface GreyPicture {
  /** It may still be made while the next one is asked for. */
  grey: Promise<Grey>;
  /** When it began to show. Between two pictures of a film nothing moves. */
  since: number;
}

export interface GreyPictures {
  readonly width: number;
  readonly height: number;
  /** Best asked in the order of time. */
  at(t: number): Promise<GreyPicture>;
  close(): void;
}

/** A small canvas, and what it shows in grey. */
export function greySurface(width: number, height: number) {
  const pen = new OffscreenCanvas(width, height).getContext('2d', { alpha: false, willReadFrequently: true });
  if (!pen) throw new Failure('video');
  // Of large pictures every few pixels would be left out.
  pen.imageSmoothingQuality = 'medium';
  const grey = (): Grey => {
    const { data } = pen.getImageData(0, 0, width, height);
    const values = new Uint8Array(width * height);
    for (let i = 0, at = 0; i < values.length; i++, at += 4) {
      values[i] = greyOf(data[at]!, data[at + 1]!, data[at + 2]!) + 0.5;
    }
    return { width, height, data: values };
  };
  return { pen, grey };
}

/** The whole picture of a clip as it was filmed, by source seconds. */
export async function sourcePictures(clip: TimelineClip, width: number): Promise<GreyPictures> {
  const media = mediaOf(clip);
  const source = await openFrameSource(clip);
  if (!source || !media) throw new Failure('video');
  const height = Math.max(8, Math.round((width * media.height) / media.width));
  const { pen, grey } = greySurface(width, height);
  const draw = (picture: Picture) => pen.drawImage(picture, 0, 0, width, height);
  return {
    width,
    height,
    async at(t) {
      const decoded = await source.frameAt?.(t, true);
      if (decoded && hasGreyPlane(decoded)) {
        const since = decoded.timestamp / 1e6;
        const frame = decoded.clone();
        const made = greyMaker.run('grey', { frame, width, height }, { transfer: [frame] });
        // Nobody may wait for it any more.
        made.catch(() => {});
        return { grey: made, since };
      }
      const frame = await source.at(t);
      if (!frame) throw new Failure('video');
      draw(frame.img);
      return { grey: Promise.resolve(grey()), since: frame.since ?? t };
    },
    close: () => source.close(),
  };
}

/** Seconds from a clip's start to the moment at which its source reaches an earlier time. */
function localTime(clip: TimelineClip, local: number, since: number | undefined): number {
  if (clip.rev || since === undefined) return local;
  return local - (srcTime(clip, local) - since) / rateAt(clip, local);
}

/** The same by seconds from the clip's start. */
export async function clipPictures(clip: TimelineClip, width: number): Promise<GreyPictures> {
  const pictures = await sourcePictures(clip, width);
  return {
    ...pictures,
    async at(local) {
      const { grey, since } = await pictures.at(srcTime(clip, local));
      return { grey, since: localTime(clip, local, since) };
    },
  };
}

/** What is seen below an overlay, without texts, by seconds from the overlay's start. */
export async function framePictures(
  overlay: OverlayClip,
  width: number,
  height: number,
  open: VideoDocument,
): Promise<GreyPictures> {
  const project: VideoDocument = {
    ...open,
    texts: [],
    ovl: open.ovl.filter(({ lane }) => lane < overlay.lane),
  };
  await prepareRender(project);
  const pictures = new Pictures(project);
  const { pen, grey } = greySurface(width, height);
  return {
    width,
    height,
    async at(local) {
      const t = overlay.start + local;
      const frames = await pictures.at(t);
      compose(pen, width, height, t, frames, project);
      // The main track's picture comes first.
      const [[clip, inside] = []] = visibleAt(t, project);
      const since = clip && inside !== undefined ? localTime(clip, inside, frames[clip.id]?.since) - inside : 0;
      return { grey: Promise.resolve(grey()), since: local + since };
    },
    close: () => pictures.close(),
  };
}
