/** The outline of a media's sound, which the timeline draws. */
import { decodeAudioRange } from '../media/sound/sound-range';
import { renderTimeline } from '../operations';
import type { MediaRecord } from '../types';

/** Values per second. */
const RATE = 100;
const PART_SECONDS = 30;

/** Computes the peaks of a media's sound in the background, once. */
export async function loadPeaks(media: MediaRecord): Promise<void> {
  if (media.peaks || media.peaksBusy || !media.hasAudio || media.missing) return;
  media.peaksBusy = true;
  const peaks = new Float32Array(Math.ceil(media.duration * RATE));
  try {
    for (let from = 0; from < media.duration; from += PART_SECONDS) {
      const sound = await decodeAudioRange(media, from, Math.min(media.duration, from + PART_SECONDS));
      if (!sound) break;
      for (const channel of sound.ch) {
        for (let i = 0; i < channel.length; i += 3) {
          const at = Math.floor((from + i / sound.sr) * RATE);
          const size = Math.abs(channel[i]!);
          if (size > peaks[at]!) peaks[at] = size;
        }
      }
    }
    media.peaks = peaks;
    renderTimeline();
  } catch {
    // The clip is drawn without its outline.
  } finally {
    media.peaksBusy = false;
  }
}
