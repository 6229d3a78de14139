/** What the Captions button offers. Other rooms add their rows between these. */
import { captionMenu, menuItems, openMenuUnder } from '../../tables';
import { vDuration } from '../../time';
import { vAutoCaptions } from '../later';
import { exportCaptions, hasCaptions, importCaptions, removeCaptions } from './add-captions';

/**
 * The rows are gathered anew at each opening, so rows added to `captionMenu` later show up too.
 */
export const captionsMenu = (anchor: HTMLElement) => openMenuUnder(anchor, menuItems(captionMenu, anchor));

/**
 * Rows that work on existing captions share the group `all` and are enabled by `hasCaptions`.
 * Import isn't tied to it, since it is one way to get the first ones.
 */
export function installCaptionMenu(): void {
  captionMenu.add(
    {
      id: 'auto',
      order: 100,
      icon: 'fx_enhance',
      label: 'Auto captions (speech to text)…',
      // A timeline without length has nothing to listen to.
      enabled: () => vDuration() > 0,
      run: () => vAutoCaptions(),
    },
    {
      id: 'import',
      order: 200,
      icon: 'insfile',
      label: 'Import captions (.srt, .vtt)…',
      run: () => void importCaptions(),
    },
    {
      id: 'srt',
      order: 600,
      group: 'all',
      icon: 'export',
      label: 'Export captions (.srt)',
      enabled: hasCaptions,
      // The flag picks the format: false stands for .srt, true in the next row for .vtt.
      run: () => void exportCaptions(false),
    },
    {
      id: 'vtt',
      order: 700,
      group: 'all',
      icon: 'export',
      label: 'Export captions (.vtt)',
      enabled: hasCaptions,
      run: () => void exportCaptions(true),
    },
    {
      id: 'remove',
      order: 800,
      group: 'all',
      icon: 'del',
      label: 'Remove all captions',
      enabled: hasCaptions,
      run: removeCaptions,
    },
  );
}
