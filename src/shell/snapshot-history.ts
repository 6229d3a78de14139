/** Undo by snapshots: each step is the text of what was there before it, so that equal texts mean that nothing has changed. */
import type { Close } from '../base';

/** So much text is kept, but never fewer steps than the last ones: an hour of captions is megabytes, which each step keeps. */
const MOST_CHARACTERS = 100_000_000;
const LEAST_STEPS = 20;

type Way = 'undo' | 'redo';

export interface SnapshotEditor {
  /** The editor's own state, whose two lists of steps others read and empty. */
  state: Record<Way, string[]>;
  take(): string;
  mostSteps: number;
  /** What ends each step that is still being made, and how things stood before it, where that must be known. */
  open?: Map<() => void, string | undefined>;
  /** A step was added. These can't be had any more: the oldest ones, and what could have been redone. */
  added(oldest: readonly string[], undone: readonly string[]): void;
}

export interface OpenStep {
  /** Called before each change; does nothing while the step is open. */
  begin(): void;
  end(): void;
}

export interface SnapshotHistory {
  /**
   * Ends what is still being changed, a text that is typed or an item that is dragged, as a step of its own. Edits that
   * finish meanwhile would else come before it, with half of it in their step.
   */
  beforeEachStep(end: () => void, before?: string): Close;
  endOpenGestures(): void;
  /**
   * One step for what changes by and by, under a slider or in a text. It ends by itself when another one begins; `finish`
   * gets how things stood before.
   */
  openStep(finish: (before: string) => void): OpenStep;
  /** Adds a step, as things stand or as they stood when a gesture began. */
  push(before?: string): void;
  /** One step, unless the change answers `false`: then it had nothing to do, and all that could be redone still can. */
  edit(change: () => unknown): boolean;
  /** Ends a gesture that began with this snapshot: one step if it changed anything. Answers whether it did. */
  endGesture(before: string): boolean;
  /** What the newest step leads to, if there is one. How things stand now is kept for the way back. */
  step(way: Way): string | undefined;
}

export function snapshotHistory(editor: SnapshotEditor): SnapshotHistory {
  const { state, take, mostSteps, open = new Map() } = editor;

  const endOpenGestures = () => {
    for (const end of [...open.keys()]) end();
  };

  const push = (before?: string) => {
    endOpenGestures();
    // Not before that: a drag may change something only when it ends.
    state.undo.push(before ?? take());
    const undone = state.redo;
    state.redo = [];
    const { undo } = state;
    let size = undo.reduce((sum, { length }) => sum + length, 0);
    let gone = 0;
    while (undo.length - gone > mostSteps || (size > MOST_CHARACTERS && undo.length - gone > LEAST_STEPS)) {
      size -= undo[gone++]!.length;
    }
    editor.added(undo.splice(0, gone), undone);
  };

  const beforeEachStep = (end: () => void, before?: string) => {
    open.set(end, before);
    return () => open.delete(end);
  };

  return {
    beforeEachStep,
    endOpenGestures,
    push,

    openStep(finish) {
      let before: string | null = null;
      let forget: Close = () => {};
      const end = () => {
        if (before === null) return;
        const stood = before;
        before = null;
        forget();
        finish(stood);
      };
      const begin = () => {
        if (before !== null) return;
        endOpenGestures();
        before = take();
        forget = beforeEachStep(end, before);
      };
      return { begin, end };
    },

    edit(change) {
      endOpenGestures();
      const before = take();
      // What fails halfway can be taken back, too.
      let isChanged = true;
      try {
        isChanged = change() !== false;
      } finally {
        if (isChanged) push(before);
      }
      return isChanged;
    },

    endGesture(before) {
      if (take() === before) return false;
      push(before);
      return true;
    },

    step(way) {
      endOpenGestures();
      const step = state[way].pop();
      if (step !== undefined) state[way === 'undo' ? 'redo' : 'undo'].push(take());
      return step;
    },
  };
}
