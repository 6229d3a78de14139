/** What rooms put into the views of others, such as "Projects" or "Send to" into the bars over the editors. */
import type { nothing, TemplateResult } from 'lit-html';
import type { ViewKey } from './current-view';
import { type Row, table } from './table';

/**
 * In the bar over the editor: at the start of the document's name, or before its export button. "start" is beside what
 * an empty editor offers to begin with, "sample" beside its sample file where windows are wide, and "dock" among the main
 * actions at the foot of a phone. The video editor has no "name": that is what its `videoTools` are for.
 */
export type ViewPlace = 'name' | 'export' | 'start' | 'sample' | 'dock';

export interface ViewPart extends Row {
  readonly view: ViewKey;
  readonly place: ViewPlace;
  /** Made anew whenever the view is drawn; `drawView` asks for that. */
  markup(): TemplateResult | typeof nothing;
}

export const viewParts = table<ViewPart>('viewParts');

/** For the markup of a view: what others have put there. */
export function partsAt(view: ViewKey, place: ViewPlace): (TemplateResult | typeof nothing)[] {
  return viewParts
    .rows()
    .filter((part) => part.view === view && part.place === place)
    .map((part) => part.markup());
}
