/** The inspector is put together from panels, sections and blocks that any room may add. */
import type { TemplateResult } from 'lit-html';
import { type Row, table } from '../../../shell';
import type { AnyItem, ItemRef, MediaRecord } from '../types';

/** What the inspector shows, as every row is asked about it. */
export interface Inspected {
  /** The id of the panel that suits. */
  panel: string;
  /** The primary selection; none for the project and for several items. */
  ref: ItemRef | null;
  item: AnyItem | null;
  media?: MediaRecord;
  /** Seconds from the item's start to the playhead. */
  local: number;
}

/** A kind of selection: "project", "several", "tr", "adjust", "shape", "text", "audio", "photo", "video". */
export interface InspectorPanel extends Row {
  suits(shown: Omit<Inspected, 'panel'>): boolean;
  /** Heading and the line under it. */
  head(shown: Inspected): { title: string; note?: string };
}

/** The first that suits is shown, so special kinds stand before the general ones. */
export const inspectorPanels = table<InspectorPanel>('inspectorPanels');

/** A part of a panel that can be folded away. */
export interface InspectorSection extends Row {
  /** The panels it stands in. */
  readonly panels: readonly string[];
  readonly title: string | ((shown: Inspected) => string);
  /** A word beside the title, which a closed section shows as well. */
  note?(shown: Inspected): string;
  /** Its `data-sec`, under which it stays open or closed; its id when absent. */
  readonly sec?: string;
  /** Open at first, or always. */
  readonly open?: boolean | 'always';
  shown?(shown: Inspected): boolean;
  /** Absent when it is made of blocks only. */
  body?(shown: Inspected): TemplateResult;
}

/**
 * sound 50, then in steps of 100: transform, color 200, curves 300, wheels 400, efx 500, mask 600, ai 700, key 800, speed 900,
 * eq 1000, beat 1100.
 */
export const inspectorSections = table<InspectorSection>('inspectorSections');

/** Something more inside a section: before its own body with an order below 0, else behind it. */
export interface InspectorBlock extends Row {
  /** The section's `data-sec`; none stands under the panel's heading, outside all sections. */
  readonly sec: string | null;
  readonly panels?: readonly string[];
  shown?(shown: Inspected): boolean;
  body(shown: Inspected): TemplateResult;
}

export const inspectorBlocks = table<InspectorBlock>('inspectorBlocks');
