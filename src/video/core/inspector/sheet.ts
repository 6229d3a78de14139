/** On phones the inspector is a sheet over the timeline, so that the picture stays in view. */
import { byId, query } from '../../../shell';
import { videoTools } from '../tables';

const panel = () => byId('vProps').parentElement;

export function closeSheet(): void {
  panel()?.classList.remove('open');
}

function toggleSheet(): void {
  if (!panel()?.classList.toggle('open')) return;
  query('summary, select, input, button', byId('vProps'))?.focus({ preventScroll: true });
}

export function addSheetButton(): void {
  videoTools.add({
    id: 'vEdit',
    place: 'apart',
    icon: 'mix',
    label: 'Edit',
    title: 'Settings of what is selected, or of the project',
    press: toggleSheet,
    dock: [150, 'Edit'],
  });
}
