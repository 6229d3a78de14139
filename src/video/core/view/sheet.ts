/** On phones the inspector, the files and the tools are sheets over the timeline, so that the picture stays in view. */
import { html } from 'lit-html';
import { type Close, onCloseRequest, query, queryAll } from '../../../shell';
import type { VideoTool } from '../tables';

/** The class of the panel that becomes a sheet. */
type Sheet = 'vprops' | 'vbin' | 'vtools';

let opener: HTMLElement | null = null;
let stopWatching: Close = () => {};

/** Answers whether one was open. */
export function closeSheet(): boolean {
  const open = queryAll('#view-video .work > .open');
  const hadFocus = open.some((panel) => panel.contains(document.activeElement));
  for (const panel of open) panel.classList.remove('open');
  stopWatching();
  if (hadFocus) opener?.focus({ preventScroll: true });
  return open.length > 0;
}

/** Stands in every sheet's head, and shows only there. */
export const sheetEnd = () => html`<button class="btn vpdone" @click=${closeSheet}>Done</button>`;

export function openSheet(sheet: Sheet, from: HTMLElement | null = null): void {
  closeSheet();
  opener = from;
  stopWatching = onCloseRequest(closeSheet);
  query(`#view-video .${sheet}`)?.classList.add('open');
}

function toggleSheet(sheet: Sheet, button: HTMLElement): void {
  const panel = query(`#view-video .${sheet}`);
  if (!panel || panel.classList.contains('open')) {
    closeSheet();
    return;
  }
  // In a wide window it stands there already.
  if (!panel.checkVisibility()) openSheet(sheet, button);
  const stops = queryAll('summary, select, input, textarea, button:not(.vpdone)', panel);
  stops.find((stop) => stop.checkVisibility())?.focus({ preventScroll: true });
}

export const SHEET_TOOLS: readonly VideoTool[] = [
  {
    id: 'vEdit',
    place: 'apart',
    icon: 'mix',
    label: 'Edit',
    title: 'Settings of what is selected, or of the project',
    press: (button) => toggleSheet('vprops', button),
    dock: [150, 'Edit'],
  },
  {
    id: 'vMedia',
    place: 'apart',
    icon: 'wave',
    label: 'Media',
    title: 'The imported files',
    press: (button) => toggleSheet('vbin', button),
    dock: [900, 'Media'],
  },
  {
    id: 'vMore',
    place: 'apart',
    icon: 'dots',
    label: 'More tools',
    title: 'More tools',
    press: (button) => toggleSheet('vtools', button),
    dock: [1900, 'More'],
  },
];
