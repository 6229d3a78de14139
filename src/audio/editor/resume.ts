/** The way back to the clip of the last visit. */
import * as v from 'valibot';
import { byId, formatTime, Store, setButtonIcon } from '../../shell';
import { A } from './state';

/** What the store says of the clip that it keeps. */
const Meta = v.object({
  name: v.string(),
  sr: v.pipe(v.number(), v.minValue(1)),
  len: v.number(),
  nch: v.number(),
  at: v.number(),
});

export function hideResumeButton(): void {
  byId('eResume').hidden = true;
  byId('eOpen').classList.add('primary');
}

/** Offers the clip of the last visit on the empty editor. */
export async function showResumeButton(): Promise<void> {
  const stored = v.safeParse(Meta, await Store.get('meta'));
  if (!stored.success || A.ch) {
    hideResumeButton();
    return;
  }
  const { name, len, sr, at } = stored.output;
  setButtonIcon('eResume', 'resume', `Continue “${name}”`);
  const button = byId('eResume');
  button.title = `${formatTime(len / sr)} · last edited ${new Date(at).toLocaleString()}`;
  button.hidden = false;
  byId('eOpen').classList.remove('primary');
}
