/** Reads what the video's files say. Each is read once, whichever parts of it are used. */
import { chosenSpeechModel, speechFailureText } from '../../../../audio/dsp';
import { isCancel, showToast, withProgress } from '../../../../shell';
import {
  type MediaRecord,
  mediaOf,
  normItem,
  SNAPSHOT_KEYS,
  timelineWords,
  type VideoDocument,
  VX,
  vRefresh,
  vSaveSoon,
} from '../../../core';

const LEAST_SECONDS = 0.05;

/** The files with sound that are seen, in the order in which they come. */
function mediaWithSpeech(): MediaRecord[] {
  const used = new Set([...VX.v1, ...VX.ovl].map((clip) => mediaOf(clip)));
  return [...used].filter(
    (media): media is MediaRecord => media?.kind === 'video' && media.hasAudio && !media.missing,
  );
}

export const unreadMedia = () => mediaWithSpeech().filter(({ id }) => !VX.trans[String(id)]);

/** A video of this file alone, as it came. */
function alone(media: MediaRecord): VideoDocument {
  const empty = Object.fromEntries(SNAPSHOT_KEYS.rows().map(({ id, initial }) => [id, initial()]));
  const clip = normItem<'v1'>({ id: 0, mediaId: media.id, in: 0, out: media.duration }, 'v1');
  return { ...VX, ...empty, v1: [clip] };
}

/** Why the open video's speech couldn't be read, until it is tried again. */
let failed: { pid: typeof VX.pid; reason: string } | null = null;
export const whyUnread = () => (failed?.pid === VX.pid ? failed.reason : null);

/** Any language when it is empty. Takes no undo step: nothing that is seen changes. */
export async function vReadSpeech(lang = ''): Promise<void> {
  const unread = unreadMedia();
  let found = 0;
  failed = null;
  try {
    if (unread.length > 0) {
      await withProgress('Reading the speech', async (dialog, signal) => {
        for (const [i, media] of unread.entries()) {
          const name = unread.length > 1 ? `${media.name}: ` : '';
          const tell = (fraction: number, text: string) =>
            dialog.set((i + fraction) / unread.length, name + text);
          const words = await timelineWords(lang, chosenSpeechModel(), tell, { signal, project: alone(media) });
          const said = words.filter(({ w }) => w.trim());
          VX.trans[String(media.id)] = said.map(({ w, s, e }) => ({ w, s, e: Math.max(e, s + LEAST_SECONDS) }));
          found += said.length;
        }
      });
      if (found === 0) showToast('No speech was found.', 'warn');
    }
  } catch (error) {
    if (!isCancel(error)) {
      const reason = speechFailureText(error);
      failed = { pid: VX.pid, reason };
      // The transcript may be out of sight.
      showToast(reason, 'warn');
    }
  }
  vRefresh();
  vSaveSoon();
}
