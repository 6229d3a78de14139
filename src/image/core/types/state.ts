import type { DesignDocument } from './document';
import type { LayerId } from './layers';

/** The pixels of a layer or mask. Nobody draws into a stored one: edits store a copy under a new id. */
export interface BitmapEntry {
  cv: HTMLCanvasElement;
  w: number;
  h: number;
  /** Its file: the one it came from, or one made when it is first saved. */
  blob: Blob | null;
}

/** A text of the document before a change. */
export type DesignSnapshot = string;

type PagePoint = readonly [x: number, y: number];

/** Where the clone stamp copies from. */
export interface CloneSource {
  p: PagePoint;
  /** From where it paints to where it copies from; found when the first stroke begins. */
  off?: PagePoint;
  /** While it paints. */
  cur?: PagePoint;
}

/** A point of the line that the pen draws, with the handles of the curves into and out of it, on the page. */
export interface PenPoint {
  x: number;
  y: number;
  ix: number;
  iy: number;
  ox: number;
  oy: number;
}

export interface PenStroke {
  pts: PenPoint[];
  /** The point whose handles the pointer pulls out. */
  drag: number | null;
}

export interface PaintOptions {
  /** How far colours may differ, 0 to 255. */
  tol: number;
  contig: boolean;
  feather: number;
  /** Whether tools look at all layers or at the selected one. */
  sample: 'all' | 'layer';
  grad2: string;
  gradType: 'linear' | 'radial' | 'trans';
  retouch: string;
  strength: number;
  cloneSrc: CloneSource | null;
  aligned: boolean;
  /** The brush and the eraser work on the layer's mask. */
  maskEdit: boolean;
}

export interface BrushState {
  size: number;
  hard: number;
  op: number;
  color: string;
  /** How it paints: plainly when absent. */
  preset?: string;
  /** Pens paint with their pressure, unless this is false. */
  pressure?: boolean;
  /** Of what pushes pixels around, 0 to 1. */
  strength: number;
}

/** A picture that the AI made from a description. */
export interface AiPicture {
  blob: Blob;
  /** Its address on this page. */
  url: string;
  prompt: string;
}

/** The one state of the image editor. Others write into it by these names. */
export interface ImageEditorState {
  doc: DesignDocument | null;
  /** The id under which the open design is saved. */
  pid: string | null;
  /** Selected layers, in the order in which they were selected. */
  sel: LayerId[];
  tool: string;
  /** Zoom, in stage pixels to a page pixel, and where the page's corner lies on the stage. */
  z: number;
  ox: number;
  oy: number;
  undo: DesignSnapshot[];
  redo: DesignSnapshot[];
  /** Whether a gesture is under way; the gesture itself belongs to its tool. */
  drag: object | null;
  /** The text that is being typed. */
  editing: LayerId | null;
  brush: BrushState;
  fg2: string;
  panel: string;
  dirty: boolean;
  loaded: boolean;
  loadP: Promise<void> | null;
  hover: LayerId | null;
  guides: ({ v: number } | { h: number })[];
  /** The selected pixels: opaque places of a canvas of the page's size. None: no selection. */
  selMask: HTMLCanvasElement | null;
  selMode: string;
  /** The points by which the selected object was found: on it (1) or beside it (0). None: it is no object. */
  objPts: (readonly [x: number, y: number, label: 0 | 1])[];
  /** Whether it was told how to go on with objects. */
  objHint?: boolean;
  opt: PaintOptions;
  crop: { x: number; y: number; w: number; h: number } | null;
  /** Width to height; none is free. */
  cropRatio: number | null;
  /** The pointer on the stage. */
  cursor: { x: number; y: number } | null;
  /** The space bar is held, so the hand works whatever the tool. */
  space: boolean;
  /** The page is fitted again whenever the stage changes its size. */
  autoFit: boolean;
  /** The photo that is being moved inside its frame. */
  frameCrop: LayerId | null;
  pen: PenStroke | null;
  /** What new paths are filled and drawn with. */
  penFill: string;
  penStroke: string;
  /** The layer whose points are shown for dragging. */
  pathEdit: LayerId | null;
  /** The layer whose corners are shown for distorting it. */
  warpEdit: LayerId | null;
  /** The group whose layers are edited one by one. */
  inGroup: string | null;
  /** The group of sizes that the start screen shows; all when absent. */
  szCat?: string;
  /** What templates are looked for, on the start screen and in the editor alike: words and category; all when absent. */
  tplQ?: string;
  tplCat?: string;
  /** How many templates the start screen and the editor's tab show; a first page when absent. */
  tplLim?: number;
  tplPanelLim?: number;
  /** Into which texts were translated last. */
  aiLang?: string;
  /** Presses on the page leave comments. */
  commentMode?: boolean;
  openComment?: string | null;
  /** The start screen is comparing its designs with those in the cloud. */
  syncMerging?: boolean;
  /** How the last RAW photo was developed. */
  rawLast?: Readonly<Record<string, number>>;
  /** What the AI is to make a picture of, in which style and shape, and what it has made, newest first. */
  aiQ: string;
  aiStyle: number;
  aiShape: number;
  aiResults: AiPicture[];
  /** What the AI is to paint into the selected pixels. */
  genQ: string;
  /** Bitmaps that only older versions of the design need. */
  verIds: Set<string>;
}
