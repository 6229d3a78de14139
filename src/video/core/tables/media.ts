/** What can be done with imported files. */
import type { TemplateResult } from 'lit-html';
import { arrive, pickFiles, type Row, table, toolRunners } from '../../../shell';
import { vImport } from '../operations';
import type { AnyItem, ItemKind, MediaRecord, TimelineClip } from '../types';

/** A button on a file in the media bin. */
export interface MediaAction extends Row {
  /** With an icon, the label is its name only. */
  readonly icon?: string;
  readonly label: string;
  readonly title?: string;
  shown?(media: MediaRecord): boolean;
  run(media: MediaRecord, button: HTMLElement): void;
}

export const mediaActions = table<MediaAction>('mediaActions');

/** Something told about a file, under its name. */
export interface MediaNote extends Row {
  markup(media: MediaRecord): TemplateResult | null;
}

export const mediaNotes = table<MediaNote>('mediaNotes');

/** Another page of the media panel, beside the files. */
export interface BinTab extends Row {
  /** The id of its element, which stands ready in the panel. */
  readonly id: string;
  readonly label: string;
  /** Fills the element; after every edit while it shows. */
  render(): void;
}

export const binTabs = table<BinTab>('binTabs');

/** What a timeline item is called, where its media's name doesn't say it. */
export interface ItemLabel extends Row {
  label(kind: ItemKind, item: AnyItem): { text: string; cls?: string } | null;
}

export const itemLabels = table<ItemLabel>('itemLabels');

/** A tool that is started by name with a file and goes on in the editor once that is in. */
export interface StartTool extends Row {
  /** Title of the dialog that asks for a press when the tool was reached by a link. */
  readonly title: string;
  /** Gets the selected main-track clip, else the last one, else the last overlay. */
  run(clip: TimelineClip | null): void | Promise<void>;
}

export const startTools = table<StartTool>('startTools');

/** Makes tools that need a file reachable from the start page, the search and links. */
export function addStartTool(...tools: StartTool[]): void {
  startTools.add(...tools);
  for (const { id, title } of tools) {
    toolRunners.add({
      id,
      link: { title, view: 'video' },
      async run() {
        const files = await pickFiles();
        if (files.length === 0) return;
        await arrive('video');
        await vImport(files, undefined, { fresh: true, tool: id });
      },
    });
  }
}
