/** Puts the brand on a video: intro first, outro last, the logo all along, captions in its font and colours. */
import { libGet } from '../../../library';
import { clamp, showToast } from '../../../shell';
import {
  importMade,
  isOpeningMusic,
  itemDur,
  type MainClip,
  type MediaRecord,
  mainTrackEnd,
  mediaOf,
  moveWithClips,
  newClip,
  nextItemId,
  normItem,
  UNDO_ACTION,
  type VideoDocument,
  VX,
  v1Starts,
  vDuration,
  vOutSize,
  vRefresh,
  vSaveSoon,
} from '../../../video/core';
import type { Missing } from '../missing';
import { brandCaptionStyle } from './caption-look';
import { brandGet, brandIsEmpty, type VideoBrandKit } from './kit';

/** How long pictures last. */
const INTRO_SECONDS = 2.5;
const OUTRO_SECONDS = 3;

/** A file of My library as media of the video; `null` when it has gone. */
export async function libMediaGet(
  id: string,
  project: VideoDocument = VX,
  signal = new AbortController().signal,
): Promise<MediaRecord | null> {
  const known = [...project.media.values()].find(({ libId }) => libId === id);
  if (known) return known;
  const file = await libGet(id);
  if (!file) return null;
  const media = await importMade(file, signal);
  media.libId = id;
  project.media.set(media.id, media);
  return media;
}

/** The kit's files, as far as they are still there. */
export interface BrandMedia {
  intro: MediaRecord | null;
  outro: MediaRecord | null;
  logo: MediaRecord | null;
}

export async function brandMedia(
  { intro, outro, logo }: VideoBrandKit,
  project: VideoDocument = VX,
  signal?: AbortSignal,
): Promise<BrandMedia> {
  const get = async (id: string | null) => (id ? libMediaGet(id, project, signal) : null);
  const seen = (media: MediaRecord | null) => (media?.kind === 'audio' ? null : media);
  // One after the other: the same file may be two of them.
  const [first, last] = [seen(await get(intro)), seen(await get(outro))];
  const picture = await get(logo);
  return { intro: first, outro: last, logo: picture?.kind === 'image' ? picture : null };
}

/** The kit's files that have been deleted since it was set up. */
export function goneFromLibrary(kit: VideoBrandKit, media: BrandMedia): Missing[] {
  return (['logo', 'intro', 'outro'] as const)
    .filter((part) => kit[part] && !media[part])
    .map((part) => ({ what: `the ${part}`, why: 'no longer in My library' }));
}

// ---------------------------------------------------------------- The logo

/** From the frame's edges, as a part of its shorter side. */
const MARGIN = 0.035;
/** What the players of phones cover of an upright video. */
const COVERED = { top: 0.085, bottom: 0.2 };

/** Where the logo lies and how large it is, as clips take it. */
export function logoPlace(
  { corner, size }: Pick<VideoBrandKit, 'corner' | 'size'>,
  [width, height]: readonly [width: number, height: number],
  logo: Pick<MediaRecord, 'width' | 'height'>,
): { x: number; y: number; scale: number } {
  const fit = Math.min(width / logo.width, height / logo.height);
  const scale = (size * width) / (logo.width * fit);
  const margin = MARGIN * Math.min(width, height);
  const [isTop, isLeft] = [corner.startsWith('t'), corner.endsWith('l')];
  const covered = height > width ? height * (isTop ? COVERED.top : COVERED.bottom) : 0;
  const x = 0.5 - ((size * width) / 2 + margin) / width;
  const y = 0.5 - ((logo.height * fit * scale) / 2 + margin + covered) / height;
  return { x: isLeft ? -x : x, y: isTop ? -y : y, scale };
}

function layLogo(logo: MediaRecord, kit: VideoBrandKit, project: VideoDocument): void {
  const { opacity } = kit;
  const length = Math.max(1, vDuration(project));
  const clip = {
    id: nextItemId(),
    mediaId: logo.id,
    brand: 'logo',
    start: 0,
    in: 0,
    out: length,
    until: length,
    fit: 'fit',
    lane: 1 + Math.max(-1, ...project.ovl.map(({ lane }) => lane)),
    xf: { ...logoPlace(kit, vOutSize('1080', project.aspect), logo), opacity },
  } as const;
  project.ovl.push(normItem<'ovl'>(clip, 'ovl'));
}

// ---------------------------------------------------------------- The whole

function brandClip(media: MediaRecord, brand: 'intro' | 'outro', seconds: number): MainClip {
  const clip = newClip(media, 'v1');
  if (media.kind === 'image') clip.out = seconds;
  // Whole in a frame of any shape.
  return Object.assign(clip, { brand, fit: 'blur' });
}

function dropBrand(project: VideoDocument): void {
  const gone = new Set([...project.v1, ...project.ovl].filter(({ brand }) => brand).map(({ id }) => id));
  if (gone.size === 0) return;
  project.v1 = project.v1.filter(({ id }) => !gone.has(id));
  project.ovl = project.ovl.filter(({ id }) => !gone.has(id));
  project.audio = project.audio.filter(({ link }) => link === undefined || !gone.has(link));
}

/** Seconds. */
const NEAR_END = 0.1;

/** Music that went on until the clips ended still does. */
function endMusicWithClips(from: number, to: number, project: VideoDocument): void {
  for (const sound of project.audio) {
    const isLast = Math.abs(sound.start + itemDur(sound) - from) < NEAR_END;
    if (!isLast || sound.link !== undefined || !isOpeningMusic(sound, project)) continue;
    const longest = mediaOf(sound, project)?.duration ?? sound.out;
    sound.out = clamp(sound.out + (to - from) * (sound.speed || 1), sound.in + NEAR_END, longest);
  }
}

/** Changes the intro; what lies over the user's own clips goes with them. */
function replaceBrand(intro: MediaRecord | null, project: VideoDocument): void {
  const own = project.v1.find(({ brand }) => !brand);
  const start = () => (own ? v1Starts(project)[project.v1.indexOf(own)]! : mainTrackEnd(project));
  const end = () => mainTrackEnd({ ...project, v1: project.v1.filter(({ brand }) => brand !== 'outro') });
  const before = start();
  const endBefore = end();
  dropBrand(project);
  if (intro) project.v1.unshift(brandClip(intro, 'intro', INTRO_SECONDS));
  moveWithClips(before, start() - before, project);
  endMusicWithClips(endBefore, end(), project);
}

export const removeBrand = (project: VideoDocument) => replaceBrand(null, project);

/** Takes the place of the brand that the video had. Takes no undo step. */
export function layBrand(kit: VideoBrandKit, { intro, outro, logo }: BrandMedia, project: VideoDocument): void {
  replaceBrand(intro, project);
  if (outro) project.v1.push(brandClip(outro, 'outro', OUTRO_SECONDS));
  if (logo) layLogo(logo, kit, project);
  brandCaptionStyle(kit, project.texts);
}

/**
 * Puts a kit on the open video, without an undo step of its own; `false` when the kit is empty. Unless it is silent, the editor
 * shows it and the user is told.
 */
export async function vApplyBrand(kit: VideoBrandKit = brandGet(), silent = false): Promise<boolean> {
  if (brandIsEmpty(kit)) {
    if (!silent) showToast('Set up your brand kit first.');
    return false;
  }
  layBrand(kit, await brandMedia(kit), VX);
  if (!silent) {
    vRefresh();
    vSaveSoon();
    showToast('Brand added to this video', '', UNDO_ACTION);
  }
  return true;
}

/** For videos that have just begun, where the user wants that. */
export async function brandNewProject(): Promise<void> {
  const kit = brandGet();
  const [first] = VX.v1;
  if (!kit.auto || brandIsEmpty(kit) || !first) return;
  const media = await brandMedia(kit);
  // Another video may have been opened meanwhile.
  if (!VX.v1.some(({ id }) => id === first.id)) return;
  layBrand(kit, media, VX);
  vSaveSoon();
}
