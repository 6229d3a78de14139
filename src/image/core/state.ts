/**
 * The open design and its pixels. What draws, measures, saves or exports a design takes the document as an argument,
 * so that another one can be drawn meanwhile. Callers from outside set `IM.doc` to null so that the next pictures
 * begin a design.
 */
import type { BitmapEntry, BitmapId, ImageEditorState } from './types';

export const IM: ImageEditorState = {
  doc: null,
  pid: null,
  sel: [],
  tool: 'move',
  z: 1,
  ox: 0,
  oy: 0,
  undo: [],
  redo: [],
  drag: null,
  editing: null,
  brush: { size: 30, hard: 0.8, op: 1, color: '#e3c58c', strength: 0.5 },
  fg2: '#ffffff',
  panel: 'design',
  dirty: false,
  loaded: false,
  loadP: null,
  hover: null,
  guides: [],
  selMask: null,
  selMode: 'rect',
  objPts: [],
  opt: {
    tol: 32,
    contig: true,
    feather: 0,
    sample: 'all',
    grad2: '#ffffff',
    gradType: 'linear',
    retouch: 'blur',
    strength: 0.5,
    cloneSrc: null,
    aligned: true,
    maskEdit: false,
  },
  crop: null,
  cropRatio: null,
  cursor: null,
  space: false,
  autoFit: true,
  frameCrop: null,
  pen: null,
  penFill: '#6366f1',
  penStroke: '#111111',
  pathEdit: null,
  warpEdit: null,
  inGroup: null,
  verIds: new Set(),
};

export const IMB = new Map<BitmapId, BitmapEntry>();
