/** The sample edit of the start page: three clips with cross-fades, two titles and music, made on the spot. */
import { arrive, fetchSamples, showToast, withBusy } from '../../shell';
import { newClip } from './items';
import { importMedia, openDocument } from './operations';
import { vSeek } from './playhead';
import { vDuration } from './time';
import type { MediaRecord, VideoDocument } from './types';
import { emptyDocument, type ItemDraft, nextItemId, normItem } from './vx';

const NAME = 'Sample: a day in the meadow';

const CROSS_FADE = 0.6;
const SONG = { start: 0, in: 0, fadeIn: 0.2, fadeOut: 1.5, volume: 0.85 };

const OPENING: Omit<ItemDraft<'text'>, 'id'> = {
  text: 'A day in the meadow',
  start: 0.3,
  dur: 2.8,
  font: 'display',
  size: 'xl',
  style: 'shadow',
  pos: 'middle',
  anim: 'pop',
};

const CLOSING: Omit<ItemDraft<'text'>, 'id'> = {
  text: 'Made in Velmoran',
  dur: 2.4,
  font: 'bold',
  size: 'm',
  color: '#111111',
  style: 'box',
  boxColor: '#ffd23f',
  pos: 'bottom',
  anim: 'pop',
};
/** Where the title stands in the picture: the first thing that people see. */
const FIRST_LOOK = 1;
/** The closing title begins this long before the end. */
const CLOSING_SECONDS = 2.6;

/** A finished video of these clips and this song. */
export function sampleEdit(files: readonly MediaRecord[]): VideoDocument {
  const edit: VideoDocument = {
    ...emptyDocument(),
    media: new Map(files.map((media) => [media.id, media])),
    v1: files.filter(({ kind }) => kind === 'video').map((media) => newClip(media, 'v1')),
  };
  edit.v1.forEach((clip, i) => {
    clip.mute = true;
    clip.volume = 0;
    // A transition belongs to the clip that it leads out of.
    if (i < edit.v1.length - 1) clip.tr = { type: 'cross', dur: CROSS_FADE };
  });
  const length = vDuration(edit);
  const song = files.find(({ kind }) => kind === 'audio');
  if (song)
    edit.audio = [normItem<'audio'>({ ...SONG, id: nextItemId(), mediaId: song.id, out: length }, 'audio')];
  const closing = { ...CLOSING, start: Math.max(0, length - CLOSING_SECONDS) };
  edit.texts = [OPENING, closing].map((title) => normItem<'text'>({ ...title, id: nextItemId() }, 'text'));
  return edit;
}

export async function makeSampleEdit(): Promise<void> {
  const files = await fetchSamples(['meadow', 'bird', 'bunny', 'song']);
  if (!files) return;
  await arrive('video');
  try {
    const media = await withBusy('Opening the sample', () =>
      Promise.all(files.map((file) => importMedia(file))),
    );
    if (!(await openDocument(NAME, sampleEdit(media)))) return;
  } catch {
    showToast("This browser can't open the sample.", 'warn');
    return;
  }
  vSeek(FIRST_LOOK);
  showToast('A sample edit is ready. Press play, then change anything.');
}
