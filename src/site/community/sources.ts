/** What can be shared. The list is there for page scripts from the start; how each becomes a draft comes with the rest. */
import type { Draft } from './drafts';

/**
 * One button in the list of sources. The view shows label, sub and icon, and calls make only when
 * the button is pressed.
 */
export interface Source {
  readonly key: string;
  /** The editor that it is made in; all where none is named. */
  readonly ctx?: string;
  readonly label: string;
  readonly sub: string;
  readonly icon: string;
  make(): Draft;
}

/**
 * Loaded on the first press and not with the list; the import at the top is for a type only and
 * leaves nothing at run time. Later calls get the module that is already loaded.
 */
const drafts = () => import('./drafts');

const OWN_SOUND = 'Only share sound you made yourself';

/**
 * The order here is the order of the buttons. With sourcesFor, the context image gives design, pic
 * and file, while video gives look, frame, vsound and file. The entries that call made() pass the
 * editor first and, where an editor offers more than one such result, which of them is wanted.
 */
export const SOURCES: readonly Source[] = [
  {
    key: 'design',
    ctx: 'image',
    label: 'This design',
    sub: 'Others can open it and change every layer',
    icon: 'insfile',
    make: async () => (await drafts()).designDraft(),
  },
  {
    key: 'pic',
    ctx: 'image',
    label: 'This design as a picture',
    sub: 'A finished image others can add to their work',
    icon: 'image',
    make: async () => (await drafts()).made('image', 'pic'),
  },
  {
    key: 'look',
    ctx: 'video',
    label: 'The colour of the selected clip',
    sub: 'Its colour grade or LUT, as a look others can use',
    icon: 'batch',
    make: async () => (await drafts()).lookDraft(),
  },
  {
    key: 'frame',
    ctx: 'video',
    label: 'This video frame as a picture',
    sub: 'The frame under the playhead',
    icon: 'image',
    make: async () => (await drafts()).made('video', 'frame'),
  },
  {
    key: 'vsound',
    ctx: 'video',
    label: 'The sound of my video',
    sub: OWN_SOUND,
    icon: 'wave',
    make: async () => (await drafts()).made('video', 'sound'),
  },
  {
    key: 'beat',
    ctx: 'beats',
    label: 'This beat pattern',
    sub: 'Others can open it in the beat maker and change it',
    icon: 'batch',
    make: async () => (await drafts()).beatDraft(),
  },
  {
    key: 'beatsound',
    ctx: 'beats',
    label: 'This beat as a sound',
    sub: 'A finished loop others can drop into a video',
    icon: 'wave',
    // No second argument is needed, as this editor has only one entry that goes through made().
    make: async () => (await drafts()).made('beats'),
  },
  {
    key: 'melody',
    ctx: 'keys',
    label: 'This piano roll song',
    sub: 'Others can open every part and note',
    icon: 'music',
    make: async () => (await drafts()).melodyDraft(),
  },
  {
    key: 'keysound',
    ctx: 'keys',
    label: 'This song as a sound',
    sub: 'A finished track others can use in a video',
    icon: 'wave',
    make: async () => (await drafts()).made('keys'),
  },
  {
    key: 'audio',
    ctx: 'audio',
    label: 'The clip in the audio editor',
    sub: OWN_SOUND,
    icon: 'wave',
    make: async () => (await drafts()).made('audio'),
  },
  {
    key: 'mix',
    ctx: 'mix',
    label: 'My mix',
    sub: 'All tracks mixed into one sound',
    icon: 'wave',
    make: async () => (await drafts()).made('mix'),
  },
  {
    key: 'file',
    label: 'A file from my device',
    sub: 'A picture, a sound or a .cube colour LUT',
    icon: 'upload',
    // Having no ctx, this entry passes the filter for every editor, and it is the only one left
    // when the context is an empty string.
    make: async () => (await drafts()).pickedDraft(),
  },
];

/** In the editors those of the editor that shows; on the site's page only what needs none. */
export const sourcesFor = (ctx: string) => SOURCES.filter((source) => !source.ctx || source.ctx === ctx);
