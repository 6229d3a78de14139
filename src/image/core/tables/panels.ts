/** What the panels, menus and the start screen are put together from. */
import type { TemplateResult } from 'lit-html';
import { type Row, table } from '../../../shell';
import type { DesignDocument, DesignLayer, PixelLayer } from '../types';

export interface LeftTab extends Row {
  /** Its `data-p`. */
  readonly label: string;
  readonly icon: string;
}

export const leftTabs = table<LeftTab>('leftTabs');

/** A part of a tab, in steps of 100. */
export interface LeftSection extends Row {
  readonly tab: string;
  readonly title?: string;
  shown?(): boolean;
  body(): TemplateResult;
}

export const leftSections = table<LeftSection>('leftSections');

/** What the properties show. */
export interface Shown {
  readonly doc: DesignDocument;
  readonly tool: string;
  /** The only selected layer. */
  readonly layer: DesignLayer | null;
  readonly layers: readonly DesignLayer[];
}

/** A part of the properties, in steps of 100. The first one that stands `alone` hides all others. */
export interface RightSection extends Row {
  readonly title?: string | ((shown: Shown) => string);
  when(shown: Shown): boolean;
  readonly alone?: boolean;
  /** Can be folded. What is used seldom is closed at first, the usual "open". */
  readonly folded?: true | 'open';
  /**
   * All kinds of layers have it: on phones, it follows what this kind has for itself. The buttons that it answers stand
   * beside the heading then.
   */
  makesWay?(): TemplateResult;
  body(shown: Shown): TemplateResult;
}

export const rightSections = table<RightSection>('rightSections');

/** More to do with the selected pixels, below the commands for them. */
export interface SelectionPart extends Row {
  body(): TemplateResult;
}

export const selectionParts = table<SelectionPart>('selectionParts');

/** A button below the frame of the selected photo: "Replace", say. */
export interface PhotoAction extends Row {
  readonly label: string;
  shown?(layer: PixelLayer): boolean;
  run(layer: PixelLayer): unknown;
}

export const photoActions = table<PhotoAction>('photoActions');

/** A button among the AI tools of the selected photo, in steps of 100. The first one stands out. */
export interface PhotoAiTool extends PhotoAction {
  /** It works on a server, not on this device. */
  readonly cloud?: boolean;
}

export const photoAiTools = table<PhotoAiTool>('photoAiTools');

/**
 * A row of the editor's "More" menu, or of the menu over the stage. In "More", each hundred of the order is a group: 100
 * for making more of a design, 200 for showing it to others, 300 for pages and files, 400 for playing it.
 */
export interface DesignMenuRow extends Row {
  readonly icon: string;
  readonly label: string | (() => string);
  readonly keys?: string;
  /** A line stands before it. */
  readonly line?: boolean;
  shown?(): boolean;
  enabled?(): boolean;
  run(): unknown;
}

export const moreRows = table<DesignMenuRow>('moreRows');
export const stageRows = table<DesignMenuRow>('stageRows');

/** A button in the bar above the design, between zoom and "More". */
export interface HeaderButton extends Row {
  body(): TemplateResult;
}

export const headerButtons = table<HeaderButton>('headerButtons');

/** A button at the end of the strip with the pages, after "Present". */
export const stripButtons = table<HeaderButton>('stripButtons');

/** Ways to begin, beside "Edit a photo" on the start screen. */
export const startButtons = table<HeaderButton>('startButtons');

/** Buttons beside "Your designs" on the start screen. */
export const savedDesignButtons = table<HeaderButton>('savedDesignButtons');

/** A part of the start screen. Its element ids are part of the interface between rooms. */
export interface StartSection extends Row {
  body(): TemplateResult;
}

export const startSections = table<StartSection>('startSections');
