/** Each clip as a short video of its own, which is previewed, exported, or edited further. */
import { captionsFromWords } from '../../audio/dsp';
import {
  ASPECTS,
  type Aspect,
  aspectParts,
  captionItems,
  emptyDocument,
  type Keyframe,
  type MainClip,
  type MediaRecord,
  nextItemId,
  normItem,
  type TextItem,
  type VideoDocument,
} from '../../video/core';
import { followSubject } from './framing';
import { CK } from './state';
import type { ClipOptions, ClipRecord } from './types';

const ratioOf = (aspect: Aspect) => {
  const [width, height] = aspectParts(aspect);
  return width / height;
};

const sourceRatio = () => (CK.media && CK.media.height > 0 ? CK.media.width / CK.media.height : 16 / 9);

/** The shape of the finished clips. */
export function ckFormat(): Aspect {
  if (CK.opts.fmt !== 'keep') return CK.opts.fmt;
  const away = ({ id }: { id: Aspect }) => Math.abs(Math.log(ratioOf(id) / sourceRatio()));
  return ASPECTS.rows().reduce((nearest, row) => (away(row) < away(nearest) ? row : nearest)).id;
}

/** Where the film lies behind the frame, so that it shows who speaks; none when all of it shows. */
export const ckReframe = (clip: Pick<ClipRecord, 's' | 'e'>, aspect: Aspect): Keyframe[] | null =>
  CK.an && CK.media ? followSubject(CK.an, clip, aspect) : null;

/** How far the shapes may differ before something is cut away or filled up. */
const SAME_SHAPE = 0.03;

function mainClip({ s, e, id }: ClipRecord, media: MediaRecord, aspect: Aspect): MainClip {
  const ratio = Math.log(sourceRatio() / ratioOf(aspect));
  const fit = Math.abs(ratio) < SAME_SHAPE ? 'fit' : ratio > 0 ? 'fill' : 'blur';
  const clip = normItem<'v1'>({ id, mediaId: media.id, in: s, out: e, fit }, 'v1');
  const keys = fit === 'fill' && CK.opts.reframe === 'auto' ? ckReframe({ s, e }, aspect) : null;
  if (keys && keys.length > 1) clip.kf.x = keys;
  else if (keys?.[0]) clip.xf.x = keys[0].v;
  return clip;
}

const TITLE_SECONDS = 3.2;

function titleItem(text: string, length: number, id: number): TextItem {
  return normItem<'text'>(
    {
      id,
      text,
      start: 0,
      dur: Math.min(TITLE_SECONDS, length),
      lane: 1,
      font: 'display',
      size: 'm',
      color: '#111111',
      style: 'box',
      boxColor: 'rgba(255,255,255,0.94)',
      pos: 'top',
      anim: 'pop',
      xf: { x: 0, y: 0.04, scale: 1, rot: 0, opacity: 1 },
    },
    'text',
  );
}

function captions({ s, e }: ClipRecord, { caps, cst, hl }: ClipOptions, aspect: Aspect): TextItem[] {
  const words = CK.an?.words;
  if (caps === 'none' || !words) return [];
  return captionItems(captionsFromWords(words, s, e, caps), caps, aspect).map((item) => ({
    ...item,
    // A short last word would go on over black.
    dur: Math.min(item.dur, e - s - item.start),
    style: cst,
    ...(item.hl && { hl }),
  }));
}

/**
 * A clip as a document. `fresh` gives its items ids of the open project, for one that is to be edited; its film then has a
 * record of its own. Ids of all others are negative and never meet those.
 */
export function ckProject(
  clip: ClipRecord,
  fresh = false,
  media: MediaRecord | null = CK.media,
): VideoDocument {
  const aspect = ckFormat();
  const document: VideoDocument = { ...emptyDocument(), aspect };
  if (!media) return document;
  document.media.set(media.id, media);
  const idOf = (own: number) => (fresh ? nextItemId() : own);
  document.v1 = [mainClip({ ...clip, id: idOf(-clip.id) }, media, aspect)];
  const { opts } = CK;
  const title = clip.title.trim();
  if (opts.title && title) document.texts.push(titleItem(title, clip.e - clip.s, idOf(-100_000 - clip.id)));
  for (const [k, caption] of captions(clip, opts, aspect).entries()) {
    document.texts.push({ ...caption, id: idOf(-200_000 - clip.id * 1000 - k) });
  }
  return document;
}
