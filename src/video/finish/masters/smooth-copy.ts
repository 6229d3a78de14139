/** Light copies of large videos, which the preview plays while the files themselves are exported. */
import { clamp, showProgressModal, showToast } from '../../../shell';
import {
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
const MEGABITS = 2.5;
const SOUND_BITS = 128_000;
/** Slow motion shows every frame of cameras that film fast. */
const RATES = [10, 120] as const;

export function smoothSize({ width, height }: Pick<MediaRecord, 'width' | 'height'>): [number, number] {
  const scale = LONGEST_SIDE / Math.max(width, height);
  const even = (side: number) => Math.max(2, 2 * Math.round((side * scale) / 2));
  return [even(width), even(height)];
}

export async function vMakeProxy(media: MediaRecord): Promise<void> {
  const track = media.demux?.video;
  if (!track) {
    showToast('Smooth copies work with MP4 and MOV files.');
    return;
  }
  vPause();
  let stopped = false;
  const modal = showProgressModal(`Making a smooth copy of ${media.name}`, () => {
    stopped = true;
  });
  const [width, height] = smoothSize(media);
  const copy = await vExportRun(
    {
      name: media.name,
      res: `=${width}x${height}`,
      fps: clamp(track.n / media.duration || 30, ...RATES),
      mbps: MEGABITS,
      abr: SOUND_BITS,
      codec: 'avc',
      returnBlob: true,
      ui: modal,
      isCancelled: () => stopped,
    },
    onlyMedia(media),
  );
  modal.close();
  if (copy === 'cancel' || stopped) return;
  if (!(copy instanceof Blob)) {
    showToast("Couldn't make a smooth copy of this file.", 'warn');
    return;
  }
  // The file may have left the project meanwhile.
  if (VX.media.get(media.id) !== media) return;
  media.proxyFile = copy;
  media.proxyUrl = URL.createObjectURL(copy);
  releasePlayers(media.id);
  renderBin();
  vDraw();
  vSaveSoon();
  showToast(
    `Smooth copy ready. ${media.name} now plays lightly while editing; the export still uses the full quality.`,
  );
}
