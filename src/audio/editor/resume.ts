/** Going on with the clip of the last visit. */
import * as v from 'valibot';
import { byId, formatTime, Store, setButtonIcon, showToast, withBusy, yieldToEventLoop } from '../../shell';
import { resumeLastClip, setAudio } from './operations';
import { A } from './state';

/** What the store says of the clip that it keeps. */
const Meta = v.object({
  name: v.string(),
  sr: v.pipe(v.number(), v.minValue(1)),
  len: v.number(),
  nch: v.number(),
  at: v.number(),
});

const Samples = v.instance(Float32Array);
const Backup = v.pipe(
  v.object({
    ch: v.pipe(v.array(Samples), v.minLength(1)),
    sr: v.pipe(v.number(), v.minValue(1)),
    markers: v.optional(v.array(v.number()), []),
    mnames: v.optional(v.record(v.string(), v.string()), {}),
  }),
  v.check(({ ch }) => ch.every(({ length }) => length === ch[0]?.length)),
);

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

export function installResume(): void {
  resumeLastClip.provide(async () => {
    try {
      const [meta, backup] = await withBusy('Restoring', async () => {
        await yieldToEventLoop();
        return Promise.all([Store.get('meta'), Store.get('audio')]);
      });
      if (!meta || !backup) {
        showToast('Nothing to restore.');
        hideResumeButton();
        return;
      }
      const { name } = v.parse(Meta, meta);
      const { ch, sr, markers, mnames } = v.parse(Backup, backup);
      setAudio(ch, sr, name, { markers, mnames });
    } catch {
      showToast('Could not restore the last session.', 'warn');
    }
  });
  // A blocked store has nothing to offer.
  showResumeButton().catch(() => {});
}
