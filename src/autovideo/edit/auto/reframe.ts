/** Gives a video another shape, with whoever is in the picture still in it. */
import { median } from '../../../shell';
import {
  type Aspect,
  aspectParts,
  followFrame,
  type MainClip,
  type MediaRecord,
  mediaOf,
  type VideoDocument,
  VX,
} from '../../../video/core';
import { type FaceCentres, sampleFaceCentres } from '../../../video/tools';
import { centredOn } from '../../centred-on';

/** Shapes that differ by less look the same. */
const SAME_SHAPE = 0.05;
/** This is the very shape of the frame, but for rounding. */
const OWN_SHAPE = 0.004;
/** Of a photo that is so much wider than the frame, too little would be left. */
const TOO_WIDE = 1.6;

const ratioOf = (aspect: Aspect) => {
  const [width, height] = aspectParts(aspect);
  return width / height;
};

const isOnItsSide = ({ turn = 0 }: Pick<MainClip, 'turn'>) => Math.abs(turn % 180) === 90;

/** The shape of a clip's picture, as it is shown. */
function clipRatio(clip: MainClip, { width, height }: MediaRecord): number {
  return isOnItsSide(clip) ? height / width : width / height;
}

/** Parts of a clip at which somebody is looked for. */
const LOOKS = [0.25, 0.5, 0.75];
/** People hardly move from one piece of a take to the next. A picture that jumps with each of their moves is restless. */
const STILL = 0.06;

/** Moves the clips of one video so that its main face is in the frame. */
async function centreOnFaces(
  clips: readonly MainClip[],
  media: MediaRecord,
  frame: number,
  signal: AbortSignal,
): Promise<void> {
  const looks = clips.map((clip) => LOOKS.map((part) => clip.in + part * (clip.out - clip.in)));
  const times = [...new Set(looks.flat())].sort((a, b) => a - b);
  const analysis: { faces?: FaceCentres } = {};
  await sampleFaceCentres(media, analysis, null, () => signal.aborted, times);
  const { t = [], x = [] } = analysis.faces ?? {};
  const seen = new Map(t.map((time, i) => [time, x[i]!]));
  let last: number | null = null;
  for (const [i, clip] of clips.entries()) {
    const centres = looks[i]!.map((time) => seen.get(time) ?? Number.NaN).filter((at) => !Number.isNaN(at));
    if (centres.length === 0) continue;
    const centre: number = median(centres);
    if (last === null || Math.abs(centre - last) > STILL) last = centre;
    clip.xf.x = centredOn(clip.flipH ? 1 - last : last, clipRatio(clip, media), frame);
  }
}

/** Centres a clip of the main track on its main face. */
export async function faceCentreClip(
  clip: MainClip,
  project: VideoDocument = VX,
  signal = new AbortController().signal,
): Promise<void> {
  const media = mediaOf(clip, project);
  if (media?.kind !== 'video' || isOnItsSide(clip)) return;
  await centreOnFaces([clip], media, ratioOf(project.aspect), signal);
}

/** Clips whose shape is another one fill the new frame; wide photos stay whole, over a blurred copy of themselves. */
export async function reframe(project: VideoDocument, aspect: Aspect, signal: AbortSignal): Promise<void> {
  const follow = followFrame(project);
  project.aspect = aspect;
  const frame = ratioOf(aspect);
  const films = new Map<MediaRecord, MainClip[]>();
  for (const clip of project.v1) {
    const media = mediaOf(clip, project);
    if (!media?.width || clip.brand) continue;
    const ratio = clipRatio(clip, media);
    const other = Math.abs(Math.log(ratio / frame));
    // It looks the same here. In a frame of yet another shape, it fills that as the other films do.
    if (other < OWN_SHAPE && media.kind === 'video' && clip.fit === 'fit') clip.fit = 'fill';
    if (other <= SAME_SHAPE) continue;
    clip.xf.x = 0;
    clip.fit = media.kind === 'image' && ratio > TOO_WIDE * frame ? 'blur' : 'fill';
    if (media.kind === 'video' && !isOnItsSide(clip)) films.set(media, [...(films.get(media) ?? []), clip]);
  }
  for (const [media, clips] of films) {
    // Without faces the middle is shown.
    await centreOnFaces(clips, media, frame, signal).catch(() => signal.throwIfAborted());
  }
  follow();
}
