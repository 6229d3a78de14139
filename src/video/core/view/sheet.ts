/** On phones the inspector, the files and the tools are sheets over the timeline, so that the picture stays in view. */
import { html } from 'lit-html';
import { closeSheet, query, queryAll, showSheet } from '../../../shell';
import type { VideoTool } from '../tables';

/** The class of the panel that becomes a sheet. */
type Sheet = 'vprops' | 'vbin' | 'vtools';

/** Stands in every sheet's head, and shows only there. */
export const sheetEnd = () => html`<button class="btn vpdone" @click=${closeSheet}>Done</button>`;

export function openSheet(sheet: Sheet, from: HTMLElement | null = null): void {
  showSheet(query(`#view-video .${sheet}`), from);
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
