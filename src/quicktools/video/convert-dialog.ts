/** Another kind of file: a video, an animated picture, or the sound alone. */
import { html, nothing } from 'lit-html';
import { noteDecoded, openAudioExportDialog } from '../../audio/dsp';
import { type DialogHandle, formatTime, isCancel, showToast, withBusy, yieldToEventLoop } from '../../shell';
import { mixWhole, SOUND_RATE, VX, vDuration } from '../../video/core';
import { vExportGif } from '../../video/finish';
import { qtChips, qtRow } from '../frame';
import { mbpsFor, qtFitSize, qtKeepMbps, type Size, type Source } from './measures';
import { saveVideo } from './save-video';
import { plainStage, qtOut, qtVideoDialog, sizeOf } from './video-dialog';

/**
 * `ConvertTarget` is drawn from this list. A new entry that is neither sound nor GIF would go to
 * `saveVideo` as a container, and `outcome`, `options` and `ready` need to know it too.
 */
const TARGETS = [
  ['mp4', 'MP4'],
  ['webm', 'WebM'],
  ['gif', 'GIF'],
  ['mp3', 'MP3 (sound only)'],
  ['wav', 'WAV (sound only)'],
] as const;
export type ConvertTarget = (typeof TARGETS)[number][0];

/**
 * 'same' has no entry in `BITS`; its rate comes from the source instead.
 */
const QUALITIES = [
  ['same', 'Same as the original'],
  ['high', 'High'],
  ['small', 'Smaller file'],
] as const;
/** Bits for each pixel of each picture. */
const BITS = { high: 0.11, small: 0.05 } as const;

const SIDES = [
  [0, 'Keep it'],
  [1080, '1080p'],
  [720, '720p'],
  [480, '480p'],
] as const;

const GIF_WIDTHS = [320, 480, 640].map((width) => [width, `${width} px`] as const);
const GIF_FPS = 12;

/**
 * The sound is mixed from the film that is open in `VX`, from 0 to its end; `media` gives only the
 * name. So the source has to be the open film.
 */
async function saveSound({ media }: Source, format: 'mp3' | 'wav'): Promise<void> {
  try {
    const ch = await withBusy('Taking out the sound', async (job) => {
      // Gives the page a turn before the mixing begins.
      await yieldToEventLoop();
      return mixWhole(VX, 0, vDuration(), job.progress);
    });
    // All of it is the film's own, as its decoder gave it.
    noteDecoded(ch);
    const preset = format === 'mp3' ? 'mp3-192' : 'wav-16';
    await openAudioExportDialog(preset, { ch, sr: SOUND_RATE, name: media.name });
  } catch (error) {
    // Cancelling ends it quietly. A failure while the export dialog opens lands here too, since
    // that call is awaited inside the `try`.
    if (!isCancel(error)) showToast('Could not read the sound from this video.', 'warn');
  }
}

export function convertDialog(source: Source, first: ConvertTarget = 'mp4'): void {
  const { width, height, duration, hasAudio, name } = source.media;
  const { fps } = source;
  // Picture size and GIF width are kept apart, so both survive a change of the target.
  const choice = {
    to: first,
    quality: 'same' as (typeof QUALITIES)[number][0],
    side: 0 as (typeof SIDES)[number][0],
    gif: 480,
  };
  let dialog: DialogHandle | null = null;
  const set = (change: Partial<typeof choice>) => {
    Object.assign(choice, change);
    dialog?.update();
  };
  const size = (): Size => {
    // The chosen side is the shorter one, and the factor stops at 1 so that nothing is enlarged:
    // 3840 × 2160 at 720 gives a third, 1280 × 720, while 1280 × 720 at 1080 stays as it is.
    const factor = choice.side ? Math.min(1, choice.side / Math.min(width, height)) : 1;
    return qtFitSize(width * factor, height * factor);
  };
  /** The width that is chosen is the longer side's. */
  const gifWidth = () =>
    width >= height ? Math.min(choice.gif, width) : Math.round((width * Math.min(choice.gif, height)) / height);

  const outcome = () => {
    const { to } = choice;
    // The width told here can be less than the chip says: an upright film of 1080 × 1920 at 480
    // becomes 480 high and so 270 wide.
    if (to === 'gif') return qtOut('', `${gifWidth()} px wide`, `${GIF_FPS} fps · ${formatTime(duration, 1)}`);
    if (to === 'mp4' || to === 'webm')
      return qtOut('Saves as', to.toUpperCase(), `${sizeOf(size())} · ${fps} fps`);
    // Only the two sound targets get this far.
    return hasAudio ? qtOut('Saves the sound as', to.toUpperCase()) : qtOut('', 'This video has no sound.');
  };
  const options = () => {
    if (choice.to === 'gif') {
      return html`<div class="qt" id="qtGopt">
        ${qtRow(
          'GIF width',
          qtChips('GIF width', GIF_WIDTHS, choice.gif, (gif) => set({ gif })),
        )}
        <p class="note box">GIFs get big fast. Short clips (under 10 seconds) work best.</p></div>`;
    }
    // Sound has neither quality nor picture size to choose.
    if (choice.to !== 'mp4' && choice.to !== 'webm') return nothing;
    return html`<div class="qt" id="qtVopt">
      ${qtRow(
        'Quality',
        qtChips('Quality', QUALITIES, choice.quality, (quality) => set({ quality })),
      )}
      ${qtRow(
        'Picture size',
        qtChips('Picture size', SIDES, choice.side, (side) => set({ side })),
      )}</div>`;
  };

  dialog = qtVideoDialog({
    title: 'Convert a video',
    source,
    stage: plainStage,
    isHeard: () => choice.to === 'mp4',
    rows: () => html`
      ${qtRow(
        'Convert to',
        qtChips('Convert to', TARGETS, choice.to, (to) => set({ to })),
      )}
      ${options()}${outcome()}`,
    // Holds back MP3 and WAV for a film without sound, the same case in which `outcome` says so.
    ready: () => hasAudio || (choice.to !== 'mp3' && choice.to !== 'wav'),
    go(close) {
      // The choice lives on in this function after the dialog has closed, so `size` and `gifWidth`
      // still give what was shown last.
      close();
      const { to, quality } = choice;
      if (to === 'mp3' || to === 'wav') void saveSound(source, to);
      else if (to === 'gif') void vExportGif({ name, w: gifWidth(), fps: GIF_FPS, dither: true });
      else {
        // 'same' has to be sorted out before `BITS` is asked. Both rates are worked out for the
        // size that is saved, not for the source's.
        const mbps = quality === 'same' ? qtKeepMbps(source, size()) : mbpsFor(size(), fps, BITS[quality]);
        void saveVideo({ name, size: size(), fps, mbps, container: to });
      }
    },
  });
}
