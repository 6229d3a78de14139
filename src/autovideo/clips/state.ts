/*
 * One shared mutable object holds the clip maker's whole state; other modules assign into its
 * fields and CK itself stays the same object. The lookups search it afresh at each call, giving
 * undefined without a match.
 */
import type { ClipMaker, ClipRecord } from './types';

export const CK: ClipMaker = {
  src: null,
  media: null,
  an: null,
  clips: [],
  sel: null,
  nextId: 1,
  opts: {
    len: 'auto',
    n: 'auto',
    fmt: '9:16',
    caps: 'words',
    cst: 'outline',
    hl: '#ffd23f',
    reframe: 'auto',
    title: false,
    speech: true,
  },
  playing: false,
  el: null,
  proj: null,
  loaded: false,
  sort: 'score',
};

export const clipOf = (id: number | null): ClipRecord | undefined => CK.clips.find((clip) => clip.id === id);
export const selectedClip = () => clipOf(CK.sel);

/** Seconds of the open video. */
export const sourceSeconds = () => CK.an?.dur ?? CK.media?.duration ?? 0;
