/** Speech that was recorded or made: a file of its own, on a sound lane at the time for which it was spoken. */
import { showToast, withBusy, yieldToEventLoop } from '../../../shell';
import { freeLane, mediaOf } from '../items';
import { importMedia } from '../operations';
import { edit } from '../project/undo';
import { vSelect } from '../selection';
import type { MediaRecord } from '../types';
import { nextItemId, normItem, VX } from '../vx';

/** The number of the next sound of this name in the project. */
function numberFor(name: string): number {
  return 1 + VX.audio.filter((sound) => mediaOf(sound)?.name.startsWith(name)).length;
}

export interface NewVoice {
  /** "Voice" becomes "Voice 1", and so on. */
  name: string;
  busy: string;
  failure: string;
  /** Timeline seconds. */
  start: number;
  /** Seconds of the file that come before that. */
  from?: number;
  makeFile(name: string): File | Promise<File>;
}

/** Adds it as one undo step and selects it; none when it couldn't be read, which the user has been told. */
export async function placeVoice({
  name,
  busy,
  failure,
  start,
  from = 0,
  makeFile,
}: NewVoice): Promise<MediaRecord | null> {
  try {
    const media = await withBusy(busy, async () => {
      await yieldToEventLoop();
      return importMedia(await makeFile(`${name} ${numberFor(name)}`));
    });
    VX.media.set(media.id, media);
    const { id: mediaId, duration } = media;
    edit(() => {
      const lane = freeLane('audio', start, start + duration - from);
      const sound = { id: nextItemId(), mediaId, start, in: from, out: duration, lane, volume: 1 };
      VX.audio.push(normItem({ ...sound, autoFade: false, voice: true }, 'audio'));
      vSelect({ kind: 'audio', id: sound.id });
    });
    return media;
  } catch {
    showToast(failure, 'warn');
    return null;
  }
}
