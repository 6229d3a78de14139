/** Makes a template of the open video. */
import { MUSIC } from '../../library';
import { itemDur, mediaOf, type TextItem, type VideoDocument, VX } from '../../video/core';
import { NOT_IN_TEMPLATES } from './read-template';
import type { TemplateSlot, TemplateText, VideoTemplate } from './record';

/** A copy of a text's look, without what belongs to its video. */
export function tplTextCopy<T extends Partial<TextItem>>(item: T): T {
  const kept = Object.entries(item).filter(([field]) => !NOT_IN_TEMPLATES.has(field));
  return JSON.parse(JSON.stringify(Object.fromEntries(kept))) as T;
}

const CAPTION_LOOK = ['font', 'size', 'style', 'pos', 'anim', 'color', 'hl', 'xf', 'weight'] as const;

function slotsOf(project: VideoDocument): TemplateSlot[] {
  return project.v1
    .filter(({ brand }) => !brand)
    .map((clip) => ({
      dur: Number(itemDur(clip).toFixed(2)),
      fit: clip.fit,
      speed: clip.ramp ? 1 : clip.speed || 1,
      // A table of colours stays behind with its video.
      fx: { ...structuredClone(clip.fx), lut: null },
      ...(clip.efx && { efx: { ...clip.efx } }),
      ...(clip.tr.type !== 'none' && { tr: { ...clip.tr } }),
    }));
}

export function vTemplateFromProject(name?: string, project: VideoDocument = VX): Omit<VideoTemplate, 'id'> {
  const own = project.texts.filter(({ lang2 }) => !lang2);
  const captions = own.filter(({ cap }) => cap);
  const [first] = captions;
  const look = first && Object.fromEntries(CAPTION_LOOK.map((field) => [field, first[field]]));
  // Videos from text say what it is.
  const songNamed = (called = '') =>
    MUSIC.find((entry) => entry.name === called.replace(/^Music · |\.wav$/gi, ''));
  const song = project.audio.find((item) => songNamed(mediaOf(item, project)?.name));
  return {
    v: 1,
    name: name || (project === VX ? VX.pname : '') || 'My template',
    aspect: project.aspect,
    bg: project.bg,
    slots: slotsOf(project),
    texts: own.filter(({ cap }) => !cap).map((item) => tplTextCopy(item) as TemplateText),
    caps: first ? (captions.some(({ words }) => words?.length) ? 'words' : 'lines') : null,
    capStyle: look ? tplTextCopy(look) : null,
    music: song ? songNamed(mediaOf(song, project)?.name)!.k : null,
    musicVol: song?.volume ?? 0.5,
  };
}
