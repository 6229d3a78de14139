/** Light copies of large videos, which the preview plays while the files themselves are exported. */
import { clamp, isCancel, showToast, withProgress } from '../../../shell';
import {
  endCopyOffer,
  evenSide,
  type MediaRecord,
  onlyMedia,
  releasePlayers,
  renderBin,
  VX,
  vDraw,
  vExportRun,
  vPause,
  vSaveSoon,
} from '../../core';

const LONGEST_SIDE = 960;
/**
 * In megabits a second, whereas SOUND_BITS counts single bits.
 */
const MEGABITS = 2.5;
const SOUND_BITS = 128_000;
/** Slow motion shows every frame of cameras that film fast. */
const RATES = [10, 120] as const;

/**
 * The longer side becomes 960 and the other follows: 3840 × 2160 is scaled by 0.25 to 960 × 540,
 * before evenSide has its say.
 */
function smoothSize({ width, height }: Pick<MediaRecord, 'width' | 'height'>): [number, number] {
  const scale = LONGEST_SIDE / Math.max(width, height);
  return [evenSide(width * scale), evenSide(height * scale)];
}

export async function vMakeProxy(media: MediaRecord): Promise<void> {
  const track = media.demux?.video;
  if (!track) {
    showToast('Smooth copies work with MP4 and MOV files.');
    return;
  }
  vPause();
  const [width, height] = smoothSize(media);
  let copy: Blob;
  try {
    copy = await withProgress(`Making a smooth copy of ${media.name}`, async (ui, signal) => {
      // The frame rate is frames over seconds, so 1200 frames in 20 s give 60. Where that is 0 or
      // not a number, 30 is used.
      const made = await vExportRun(
        {
          name: media.name,
          res: `=${width}x${height}`,
          fps: clamp(track.n / media.duration || 30, ...RATES),
          mbps: MEGABITS,
          abr: SOUND_BITS,
          codec: 'avc',
          returnBlob: true,
          ui,
          isCancelled: () => signal.aborted,
        },
        onlyMedia(media),
      );
      // Anything but a Blob means that there is no copy, and the error leads to the catch below,
      // before the media is touched.
      if (made instanceof Blob) return made;
      throw new Error('export');
    });
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't make a smooth copy of this file.", 'warn');
    return;
  }
  // The file may have left the project meanwhile.
  if (VX.media.get(media.id) !== media) return;
  // File and address are set before the players are released and the preview is drawn, so that
  // what follows finds the copy in place.
  media.proxyFile = copy;
  media.proxyUrl = URL.createObjectURL(copy);
  releasePlayers(media.id);
  renderBin();
  vDraw();
  vSaveSoon();
  endCopyOffer();
  showToast(
    `Smooth copy ready. ${media.name} now plays lightly while editing; the export still uses the full quality.`,
  );
}
