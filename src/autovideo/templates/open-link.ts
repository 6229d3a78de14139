import { arrive, loadView, showToast } from '../../shell';
import { tplDecode } from './links';
import { tplUseDialog } from './use-dialog';

/** Offers the template that somebody has shared. */
export async function tplOpenLink(code: string): Promise<void> {
  // What a text may have is known once the editor is there.
  await loadView('video');
  const template = await tplDecode(code).catch(() => null);
  if (!template) {
    showToast("That template link doesn't work.", 'warn');
    return;
  }
  await arrive('video');
  tplUseDialog({ ...template, id: 'link' });
}
