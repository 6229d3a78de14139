/** Makes a template of the open video. */
import { MUSIC } from '../../library';
import {
  itemDur,
  type MainClip,
  mediaOf,
  type TextItem,
  type VideoDocument,
  VX,
  v1Starts,
} from '../../video/core';
import { NOT_IN_TEMPLATES, SHORTEST } from './read-template';
import type { TemplateSlot, TemplateText, VideoTemplate } from './record';

/** A copy of a text's look, without what belongs to its video. */
export function tplTextCopy<T extends Partial<TextItem>>(item: T): T {
  const kept = Object.entries(item).filter(([field]) => !NOT_IN_TEMPLATES.has(field));
  // The JSON round trip copies nested values deeply and drops fields that are `undefined`, such as
  // those the first caption lacks when its look is picked below.
  return JSON.parse(JSON.stringify(Object.fromEntries(kept))) as T;
}

const CAPTION_LOOK = ['font', 'size', 'style', 'pos', 'anim', 'color', 'hl', 'xf', 'weight'] as const;

/**
 * `readTemplate` refuses a whole template over one slot shorter than `SHORTEST`, so a clip of
 * 0.004 seconds, which rounds to 0, becomes 0.01. A ramp isn't carried over; its clip gets speed
 * 1.
 */
const slotOf = (clip: MainClip): TemplateSlot => ({
  dur: Math.max(SHORTEST, Number(itemDur(clip).toFixed(2))),
  fit: clip.fit,
  speed: clip.ramp ? 1 : clip.speed || 1,
  // A table of colours stays behind with its video.
  fx: { ...structuredClone(clip.fx), lut: null },
  ...(clip.efx && { efx: { ...clip.efx } }),
  ...(clip.tr.type !== 'none' && { tr: { ...clip.tr } }),
});

/** Intro and outro stay behind, with what lies over them: whoever uses the template has their own. */
function textsOverClips(project: VideoDocument): TextItem[] {
  const { v1, texts } = project;
  const starts = v1Starts(project);
  // With no clip of one's own, or no outro below, `findIndex` gives -1 and `starts[-1]` is
  // `undefined`, so the fallbacks leave that side uncut.
  const from = starts[v1.findIndex(({ brand }) => !brand)] ?? 0;
  const to = starts[v1.findIndex(({ brand }) => brand === 'outro')] ?? Number.POSITIVE_INFINITY;
  return texts.flatMap((text) => {
    const start = Math.max(text.start, from);
    // With `from` 3 and `to` 20, a text at 2 lasting 4 seconds is cut to 3–6 and comes out at 0
    // lasting 3. One that ends before `from` gets a negative length and is dropped.
    const dur = Math.min(text.start + text.dur, to) - start;
    return dur < SHORTEST ? [] : { ...text, start: start - from, dur };
  });
}

export function vTemplateFromProject(name?: string, project: VideoDocument = VX): Omit<VideoTemplate, 'id'> {
  const captions = project.texts.filter(({ cap, lang2 }) => cap && !lang2);
  const [first] = captions;
  // All captions take the look of the first; second-language ones were filtered out above.
  const look = first && Object.fromEntries(CAPTION_LOOK.map((field) => [field, first[field]]));
  // Videos from text say what it is.
  const songNamed = (called = '') =>
    MUSIC.find((entry) => entry.name === called.replace(/^Music · |\.wav$/gi, ''));
  // The first audio item whose media name, without prefix and ending, matches a library song. The
  // same lookup succeeds again below, hence the `!`.
  const song = project.audio.find((item) => songNamed(mediaOf(item, project)?.name));
  return {
    v: 1,
    name: name || (project === VX ? VX.pname : '') || 'My template',
    aspect: project.aspect,
    bg: project.bg,
    slots: project.v1.filter(({ brand }) => !brand).map(slotOf),
    texts: textsOverClips(project)
      .filter(({ cap, lang2 }) => !cap && !lang2)
      .map((item) => tplTextCopy(item) as TemplateText),
    caps: first ? (captions.some(({ words }) => words?.length) ? 'words' : 'lines') : null,
    capStyle: look ? tplTextCopy(look) : null,
    music: song ? songNamed(mediaOf(song, project)?.name)!.k : null,
    musicVol: song?.volume ?? 0.5,
  };
}
