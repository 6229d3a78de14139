/** The project as it is edited, undone and stored. */
import type { TimedWord } from '../../../audio/dsp';
import type {
  ItemId,
  ItemRef,
  MainClip,
  MediaId,
  OverlayClip,
  SeriesId,
  SoundItem,
  TextItem,
  TimelineClip,
} from './items';
import type { CubeLut, ExportOptions, MediaRecord } from './media';

/** The frame's shape, width to height: "16:9". */
export type Aspect = `${number}:${number}`;

/**
 * All that is needed to draw, measure or export a video. The open project is one; a nested clip or a template that
 * is rendered while another project stays open is one too.
 */
export interface VideoDocument {
  /** In the order of import. */
  media: Map<MediaId, MediaRecord>;
  /** The main track, in the order of playing. */
  v1: MainClip[];
  ovl: OverlayClip[];
  texts: TextItem[];
  audio: SoundItem[];
  /** Seconds, ascending. */
  markers: number[];
  /** Titles of markers, by `chapterKey`. */
  chapters: Record<string, string>;
  /** Lanes that are hidden or silent, by the names that `trackSwitch` gives. A missing one is shown and heard. */
  tracks: Record<string, boolean>;
  inPt: number | null;
  outPt: number | null;
  aspect: Aspect;
  bg: string;
  luts: Record<string, CubeLut>;
  /** Long rows of numbers, which items name. Rows are never changed, and the map is replaced when one comes or goes. */
  series: ReadonlyMap<SeriesId, Float32Array>;
  /** The words spoken in each media file, by its id as text. */
  trans: Record<string, TimedWord[]>;
  /** What must be written under the video, for music in it that asks for that. */
  credits?: readonly string[];
  /** Frames per second of the edit's steps and timecode, not of an export. `frameRate` tells it when none was chosen. */
  fps?: number | undefined;
  /** Draws pictures ungraded, for comparing before and after. */
  noGrade?: boolean;
  /** Grades in the ACES colour space. */
  aces?: boolean;
  /** Keeps to the levels that broadcasters allow. */
  legal?: boolean;
  /** Corrections show what they select, where the user asks for that: only in the preview's frames. */
  mattes?: boolean;
}

export type TimelineTool = 'select' | 'roll' | 'slip' | 'slide';

/** The one open project, with the state of the editor around it. Never replaced, only filled anew. */
export interface VideoProject extends VideoDocument {
  /** The inspector shows this item. */
  sel: ItemRef | null;
  /** What else is selected. */
  msel: ItemRef[];
  /** The playhead, from 0 to the end of the project. */
  time: number;
  /** Pixels per second on the timeline: 2 to 800, or less where a long project wouldn't fit into the view. */
  pps: number;
  playing: boolean;
  nextId: ItemId;
  undo: UndoSnapshot[];
  redo: UndoSnapshot[];
  /** The editor has begun to load its last project. */
  loaded: boolean;
  loadP: Promise<void> | null;
  snap: boolean;
  tool: TimelineTool;
  /** Where the project is stored; none before its first save. */
  pid: string | null;
  pname: string;
  /** The preview plays the smooth copies of large videos. */
  useProxy: boolean;
  /** The next press on the picture picks this clip's key colour. */
  pick: TimelineClip | null;
  /** The colour node that is being worked on, counted from 1; 0 is the clip's own grade. May lie behind the last one. */
  nodeSel: number;
  /** The preview shows what this node selects: the clip's id and the place among its `nodes`. */
  nodeShow: { id: ItemId; n: number } | null;
  tcMode: 'tc' | 'sec';
  /** The user has been told that the project is too big to be kept. */
  bigWarned: boolean;
  /** The last choices of the export dialog. */
  exportMem: Partial<ExportOptions> | null;
}

/** The JSON text of the fields listed in `SNAPSHOT_KEYS`. Equal texts mean that nothing has changed. */
export type UndoSnapshot = string;

// ---------------------------------------------------------------- Stored projects

export interface ProjectIndexEntry {
  id: string;
  name: string;
  /** Milliseconds since 1970. */
  updated: number;
  /** Seconds. */
  dur?: number;
  aspect?: Aspect;
  /** JPEG data address. */
  thumb?: string;
}

/** Also holds the fields that `mediaFields` lists. */
export interface SavedMedia {
  id: MediaId;
  /** The very file of the media record: the store writes it once and knows it again. */
  file: Blob;
  name: string;
  proxy?: Blob | null;
}

/** Stored under "vproj:" and the project's id. */
export interface SavedVideoProject {
  name: string;
  state: UndoSnapshot;
  nextId: ItemId;
  luts: Record<string, CubeLut>;
  trans: Record<string, TimedWord[]>;
  chapters: Record<string, string>;
  media: SavedMedia[];
  /** What `state` and `media` name of the project's `series`. */
  series?: Record<SeriesId, Float32Array>;
  /** Sizes and small pictures of the photos; projects of older releases have none. */
  photos?: Uint8Array;
  /** Small pictures of the videos, the same way. */
  films?: Uint8Array;
  /** Another one after each save; projects of older releases have none. */
  version?: string;
}
