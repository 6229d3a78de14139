/** The tools, and who else may take a press on the stage. */
import type { TemplateResult } from 'lit-html';
import { type Row, table } from '../../../shell';

/** Where the pointer is: on the stage, and on the page below it. */
export interface StagePoint {
  readonly sx: number;
  readonly sy: number;
  readonly x: number;
  readonly y: number;
  readonly event: PointerEvent;
}

/** From a press to its end. Each step is worked out from how things stood at the press, so cancelling is exact. */
export interface Gesture {
  move(at: StagePoint): void;
  release(at: StagePoint): void;
  /** A second finger, Escape, or the platform took the pointer: all is as before the press. */
  cancel(): void;
}

export interface DesignTool extends Row {
  /** Its `data-t` in the bar. */
  readonly icon: string;
  readonly title: string;
  /** What it is called when the title says more. */
  readonly name?: string;
  /** A key without Ctrl, in lower case. */
  readonly key?: string;
  /** A line stands before its button. */
  readonly line?: boolean;
  /** Works at once and leaves the current tool as it is. */
  run?(): void;
  readonly cursor?: string | ((at: StagePoint) => string);
  /** The circle of the brush stands in for the cursor. */
  readonly circle?: boolean;
  enter?(): void;
  leave?(next: string): void;
  /** None: the press does nothing. */
  press?(at: StagePoint): Gesture | null;
  doublePress?(at: StagePoint): void;
  /** Takes the place of the properties while the tool is on. */
  panel?(): TemplateResult;
}

export const designTools = table<DesignTool>('designTools');

/** Who is asked before the tool; the first that answers a gesture takes the press. */
export interface PressTaker extends Row {
  press(at: StagePoint): Gesture | null;
  /** The cursor where it would take one. */
  cursor?(at: StagePoint): string | null;
}

export const pressTakers = table<PressTaker>('pressTakers');

/** A way to select pixels. */
export interface SelectMode extends Row {
  readonly label: string;
  /** A sign before the label. */
  readonly icon?: string;
  /** Chooses the tool in this mode. */
  readonly key?: string;
  /** How it is used, in place of what is said of Shift and Alt. */
  readonly note?: string;
  /** More settings in the tool's panel. */
  panel?(): TemplateResult;
  press(at: StagePoint): Gesture | null;
  /** Another tool is chosen, whatever the mode. */
  leave?(): void;
}

export const selectModes = table<SelectMode>('selectModes');

export interface DesignKey extends Row {
  /** In lower case, with what is held before it: "ctrl+shift+g". Ctrl stands for Cmd too. */
  readonly keys: readonly string[];
  /** For the list of shortcuts. */
  readonly label: string;
  /** The keys as that list shows them, where the first of `keys` doesn't tell. */
  readonly help?: string;
  when?(): boolean;
  /** Answers `false` when there was nothing to do, so that the platform may act. */
  run(event: KeyboardEvent): unknown;
}

export const designKeys = table<DesignKey>('designKeys');

/** A part of the panels of the brush and the eraser, in steps of 100. */
export interface BrushField extends Row {
  body(tool: 'brush' | 'erase'): TemplateResult;
}

export const brushFields = table<BrushField>('brushFields');
