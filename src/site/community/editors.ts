/** The editors as page scripts see them: objects on the window, whose members are there once an editor has been loaded. */
import type { EditorTable } from './colour-table';

export interface Sound {
  readonly ch: readonly Float32Array[];
  readonly sr: number;
}

/** What goes from one editor to another. */
export type SentItem = { name: string; key: string; src: string } & (
  | ({ kind: 'audio' } & Sound)
  | { kind: 'image' | 'video'; blob: Blob }
);

interface Destination {
  label: string;
  icon: string;
  /**
   * Kinds of SentItem that it accepts; the community's own entry lists "audio" and "image".
   */
  takes: readonly string[];
  sub: string;
  put(item: SentItem, options?: { where?: string }): Promise<string | null | undefined>;
}

/**
 * "lut" is a key of VX.luts, or null for no table. The other settings are left open, since
 * lookDraft copies them without knowing them.
 */
interface Grade extends Record<string, unknown> {
  lut: string | null;
}

interface Design {
  name: string;
  w: number;
  h: number;
  layers: readonly unknown[];
}

/**
 * Only a description: nothing checks at run time that the window's objects look like this, so the
 * names here must match what the editors put there.
 */
export interface Editors {
  __studio: {
    ST_DEST: Record<string, Destination>;
    /**
     * Keyed by the editor that makes the item. An entry may be missing, and what it gives may be
     * null, so callers allow for both.
     */
    ST_MAKE: Record<string, (options?: { what?: string }) => Promise<SentItem | null | undefined>>;
  };
  __velmoranAudio: {
    arrive(view: string): Promise<void>;
    loadView(view: string): Promise<void>;
  };
  __quillmar: {
    /**
     * Each row of the grid is a list of steps, where 0 is an empty one.
     */
    BM: { bpm: number; swing: number; steps?: number; grid: Record<string, number[]>; mute: object };
    bmRender_offline(bars: number): Promise<Float32Array[]>;
    encodeMp3(ch: readonly Float32Array[], rate: number, kbps: number): Promise<Blob>;
    replaceBeat(beat: unknown, title: string): Promise<boolean>;
    VX: {
      sel: { kind: string } | null;
      v1: readonly unknown[];
      luts: Record<string, EditorTable & { name: string }>;
    };
    vFind(ref: object | null): { fx?: Grade } | null;
    vLoad(): Promise<unknown>;
    gradeActive(grade: Grade): boolean;
    parseCube(text: string): EditorTable;
    applyLook(look: object): { clips: number; toSelected: boolean };
  };
  __velmoranImage: {
    IM: { doc: Design | null };
    /**
     * "file" gives the picture's file; designDraft falls back to the canvas when that file is of a
     * type that can't be shared.
     */
    IMB: ReadonlyMap<string, { cv: HTMLCanvasElement; file(): Promise<Blob> }>;
    drawnBitmaps(doc: Design): Iterable<string>;
    imExportCanvas(doc: Design, scale?: number): Promise<HTMLCanvasElement>;
    imSaveNow(): Promise<boolean>;
    imSyncPage?(): void;
    replaceDesign(design: { doc: object; bm: Record<string, Blob> }): Promise<boolean>;
  };
  __keys: {
    KS: {
      bpm: number;
      bars: number;
      key: number;
      scale: string;
      len: number;
      parts: readonly { name: string; inst: string; notes: readonly object[]; mute: boolean; vol: number }[];
    };
    ksRenderOffline(): Promise<Float32Array[]>;
    replaceSong(song: unknown, title: string): Promise<boolean>;
  };
}

/**
 * Partial, because a page may have none of these objects. hasEditors asks for three of them and
 * says nothing of __velmoranImage or __keys.
 */
const scope = globalThis as unknown as Partial<Editors>;

/** Whether this page has editors at all. */
export const hasEditors = () => Boolean(scope.__studio && scope.__velmoranAudio && scope.__quillmar);

/** For code that runs beside the editors only. */
export const editors = scope as Editors;

/** The editor that shows, by the name that its "Send to" button has. */
export function shownEditor(): string {
  // Read from the body's data-view at each call, so it follows the editor that shows; without that
  // attribute it is empty.
  const view = document.body.dataset['view'] ?? '';
  return view === 'music' ? 'song' : view;
}
