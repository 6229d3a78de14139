/** Files that become designs or layers, and files that designs are saved as. */
import { type Row, table } from '../../../shell';
import type { DesignDocument } from '../types';

export interface DesignFileKind extends Row {
  /** For those who choose photos: types and endings. None for what they don't expect there. */
  readonly accept?: string;
  takes(file: File): boolean;
  /** Opens them as a design, or adds them to the open one. Pictures that it makes of them may open after all others. */
  open(files: File[], openPictures: (made: readonly File[]) => void): Promise<void>;
}

/** The first kind that takes a file gets it; pictures come last. */
export const designFiles = table<DesignFileKind>('designFiles');

/** What the record of a saved design holds beside the document and its bitmaps, under the row's id. */
export interface RecordPart extends Row {
  /** As it belongs to the document that is being saved. None: nothing is kept. */
  keep(doc: DesignDocument): unknown;
  /** The design has been opened. Whatever the record held is checked here. */
  opened(part: unknown): void;
  /** All tabs with this design have the same edits just now, whatever the store holds. */
  isShared?(): boolean;
}

export const recordParts = table<RecordPart>('recordParts');

/** The settings of the export dialog, each with a field that a format may switch off. */
export interface ExportChoices {
  /** Page indexes, first to last. */
  readonly pages: readonly number[];
  readonly scale: number;
  readonly quality: number;
  readonly transparent: boolean;
}

export type ExportField = 'pages' | 'scale' | 'quality' | 'transparent';

export interface ExportFile {
  readonly name: string;
  readonly blob: Blob;
  /** Said once it is saved: something of the design is missing from it. */
  readonly warning?: string;
}

export interface DesignExportFormat extends Row {
  /** Its value in the list of file types. */
  label(doc: DesignDocument): string;
  shown?(doc: DesignDocument): boolean;
  /** Fields that mean something to it. */
  readonly fields: readonly ExportField[];
  /** The longest side that it can hold, in pixels. */
  readonly mostSide?: number;
  /** Chosen when the dialog opens; the last that says so wins. */
  first?(doc: DesignDocument): boolean;
  /** Stands above all others, and is chosen before them. */
  leads?(doc: DesignDocument): boolean;
  /** All pages go into it, whatever is chosen. */
  readonly whole?: boolean;
  /** Its files may be smaller than what is chosen, so their size in pixels isn't told. */
  readonly limited?: boolean;
  /** The file that goes to other apps; the last format that says so wins. */
  shared?(doc: DesignDocument): boolean;
  /** Stands under the fields, after the size in pixels where that can be chosen. */
  info?(doc: DesignDocument, choices: ExportChoices): string;
  /** Stands below that: what else is to be known before it is made. */
  note?(doc: DesignDocument): unknown;
  /** What is said while it is made and when that fails, where it isn't the usual. */
  readonly title?: string;
  failed?(error: unknown): string;
  /** `name` has no ending. None when the work saves by itself. */
  make(
    doc: DesignDocument,
    name: string,
    choices: ExportChoices,
    tools: { progress(fraction: number): void; signal: AbortSignal },
  ): Promise<ExportFile | null>;
}

/** A way out of the export dialog other than saving a file. Its id is that of its button. */
export interface ExportAction extends Row {
  readonly label: string;
  shown?(): boolean;
  run(): unknown;
}

export const exportActions = table<ExportAction>('exportActions');

export const exportFormats = table<DesignExportFormat>('exportFormats');
