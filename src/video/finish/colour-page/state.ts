/** The Colour page's own state. It stays until the program is closed; none of it is saved. */
import type { ClipGrade, CubeLut, CurveChannel, GradeNode } from '../../core';
import type { Scope } from './scope-drawing';

/** The page's element id. */
export const PAGE = 'cpPage';

export interface HeldGrade {
  fx: ClipGrade;
  nodes: GradeNode[];
  /** The colour table that `fx` names: another project may lack it. */
  cube?: CubeLut | undefined;
}

/** A frame with the grade that it had. */
export interface Still extends HeldGrade {
  /** Address of a JPEG picture, which holds the picture itself. */
  img: string;
  label: string;
}

export const COLOUR_PAGE: {
  tab: 'prim' | 'curves' | 'qual' | 'win' | 'stills';
  ch: CurveChannel;
  scope: Scope;
  /** The next press on the picture says which colour the node changes. */
  pick: boolean;
  /** The newest first. */
  stills: Still[];
  clip: HeldGrade | null;
  /** The preview shows no grading. */
  bypass: boolean;
} = { tab: 'prim', ch: 'm', scope: 'parade', pick: false, stills: [], clip: null, bypass: false };
