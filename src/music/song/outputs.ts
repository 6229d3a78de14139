/** The changed song as sound for other places. */
import { dsp, type NamedAudio, openAudioExportDialog, type PlanarAudio } from '../../audio/dsp';
import { fmtPercent, isCancel, showFailure, withBusy } from '../../shell';
import { sgPause } from './player';
import { sgProcessed } from './processed';
import { SG } from './state';

/** "Song (75%, +2, instrumental)". */
export function songFileName(): string {
  const { name, speed, semis, vocals } = SG;
  // Only a raised key needs a sign added: full speed, -3 and "remove" give "Song (-3,
  // instrumental)".
  const changes = [
    speed === 1 ? '' : fmtPercent(speed),
    semis === 0 ? '' : `${semis > 0 ? '+' : ''}${semis}`,
    { normal: '', remove: 'instrumental', only: 'vocals' }[vocals],
  ].filter(Boolean);
  return changes.length > 0 ? `${name} (${changes.join(', ')})` : name;
}

async function render(): Promise<PlanarAudio> {
  const { speed, sr } = SG;
  const { ch, r } = await sgProcessed();
  // The changed key has already altered the pace by `r`, so only the rest is left to stretch. At
  // speed 0.75 and +12, `r` is 2 and the rate 0.375.
  const rate = speed / r;
  // Nothing is copied here: the channels may be those of the open song or of the cache, so whoever
  // gets them must not change them.
  if (Math.abs(rate - 1) <= 0.001) return { ch, sr };
  return withBusy(
    'Preparing',
    async ({ progress }, signal) => ({
      ch: await dsp('stretch', ch, sr, { rate }, progress, signal),
      sr,
    }),
    { cancellable: true },
  );
}

/** The song as it is set; `null` when that failed, which the user knows then, or was given up. */
export async function songSound(failed = 'Could not prepare the song.'): Promise<NamedAudio | null> {
  sgPause();
  try {
    // The `await` has to stand inside the `try`, or a failed render would get past the `catch`.
    return { ...(await render()), name: songFileName(), credits: SG.credits };
  } catch (error) {
    if (!isCancel(error)) showFailure(error, failed);
    return null;
  }
}

export async function exportSong(): Promise<void> {
  const sound = await songSound('Could not prepare the file.');
  if (sound) await openAudioExportDialog('mp3-320', sound);
}
