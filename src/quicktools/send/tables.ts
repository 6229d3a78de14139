/** Who can send, and where to. The page knows these before any editor is loaded: scripts from outside add to them. */
import { later } from '../../shell';
import type { ItemKind, Producer, SendDestination, What } from './types';

/**
 * Both tables name functions of editors through these, so that the entries can exist while the
 * editors are not loaded yet.
 */
const audio = later(() => import('./editors/audio'));
const image = later(() => import('./editors/image'));
const library = later(() => import('./editors/library'));
const mix = later(() => import('./editors/mix'));
const music = later(() => import('./editors/music'));
const video = later(() => import('./editors/video'));

/**
 * Looked up by plain strings, as scripts may add names of their own, so a name can be missing and
 * callers have to allow for that. Beats, keys and song share one module but have a producer each.
 */
export const ST_MAKE: Record<string, Producer> = {
  audio: audio.fn('clipToSend'),
  mix: mix.fn('mixToSend'),
  beats: music.fn('beatToSend'),
  keys: music.fn('notesToSend'),
  song: music.fn('songToSend'),
  video: video.fn('videoToSend'),
  image: image.fn('designToSend'),
};

/**
 * Keys are those of the editors where there is one; `lib` is the exception, for which isEditor
 * says no. `put` answers with a message without a full stop, since stSend adds it.
 */
export const ST_DEST: Record<string, SendDestination> = {
  video: {
    label: 'Video',
    icon: 'film',
    takes: ['audio', 'image', 'video'],
    // The video's own sound has to be asked about first: it is of kind audio as well and would
    // otherwise be said to go to the playhead.
    sub({ kind, isVideoSound }) {
      if (isVideoSound) return 'Puts it back into your video, from the start';
      return kind === 'audio' ? 'Adds it to your video at the playhead' : 'Adds it to your video';
    },
    // The first of each pair is a value for `where` in SendOptions, the second is what the user
    // reads. Null means that there is nothing to choose.
    opts: ({ kind }) =>
      kind === 'audio'
        ? null
        : [
            ['v1', 'As a clip'],
            ['ovl', 'On top of the video'],
          ],
    put: video.fn('putIntoVideo'),
  },
  mix: {
    label: 'Multitrack',
    icon: 'mix',
    takes: ['audio'],
    sub: () => 'Adds it as a new track',
    put: mix.fn('putIntoMix'),
  },
  audio: {
    label: 'Audio editor',
    icon: 'wave',
    takes: ['audio'],
    sub: () => 'Opens it for editing: clean up, cut, effects',
    put: audio.fn('putIntoEditor'),
  },
  song: {
    label: 'Song tools',
    icon: 'fx_pitch',
    takes: ['audio'],
    sub: () => 'Find the tempo and key, change speed or key, split vocals',
    put: music.fn('putIntoSongTools'),
  },
  image: {
    label: 'Image',
    icon: 'image',
    takes: ['audio', 'image', 'video'],
    // Picks from a small table by kind, so a new ItemKind needs a line here, too.
    sub: ({ kind }) =>
      ({
        audio: 'Plays as the music of your design',
        video: 'Adds it to your design as a video',
        image: 'Adds it to your design',
      })[kind],
    // Other than for the video, it is pictures alone that leave a choice here; sounds and videos
    // have none.
    opts: ({ kind }) =>
      kind === 'image'
        ? [
            ['into', 'Into the open design'],
            ['new', 'As a new design'],
          ]
        : null,
    put: image.fn('putIntoDesign'),
  },
  lib: {
    label: 'My library',
    icon: 'lib',
    takes: ['audio', 'image', 'video'],
    sub: () => 'Keeps a copy you can pick from in any editor',
    put: library.fn('putIntoLibrary'),
  },
};

/**
 * `what` is passed to the producer, as in SendOptions. `kind` is told beforehand because `takes`,
 * `sub` and `opts` depend on it before anything has been made; it has to match the kind of item
 * that the producer then answers with.
 */
export interface Choice {
  readonly what: What;
  readonly label: string;
  readonly icon: string;
  readonly kind: ItemKind;
}

/** Editors with more than one thing to send; the first is the usual one. All others send sound. */
export const ST_WHAT: Readonly<Record<string, readonly Choice[]>> = {
  video: [
    { what: 'clip', label: 'The whole video', icon: 'film', kind: 'video' },
    { what: 'frame', label: 'This frame', icon: 'image', kind: 'image' },
    { what: 'sound', label: 'Just the sound', icon: 'wave', kind: 'audio' },
  ],
  image: [
    { what: 'pic', label: 'A picture', icon: 'image', kind: 'image' },
    { what: 'video', label: 'A video (animations and pages)', icon: 'film', kind: 'video' },
  ],
};
