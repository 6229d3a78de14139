/** The files of a batch, what is done to them, and how far it is. */
import type { ExportFormat } from '../dsp';

export interface BatchFile {
  readonly id: number;
  readonly file: File;
  /** Shown in the list; empty before a run. */
  status: string;
  cls: '' | 'run' | 'ok' | 'err';
}

export interface BatchState {
  files: BatchFile[];
  running: boolean;
  /** The user has asked to stop; the step that runs is finished first. */
  cancel: boolean;
  nextId: number;
  /** 0 to 1; nothing when no bar shows. */
  progress: number | null;
}

export const BX: BatchState = { files: [], running: false, cancel: false, nextId: 1, progress: null };

/** What the user has chosen; it stays after a run. */
export const batchChoice: {
  /** The ticked steps. */
  readonly steps: Set<string>;
  /** Settings by step; its default when missing. */
  readonly settings: Map<string, string>;
  format: ExportFormat;
  /** Whether the browser can make AAC, once that is known. */
  hasAac: boolean;
} = { steps: new Set(), settings: new Map(), format: 'mp3-192', hasAac: false };
