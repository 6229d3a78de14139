/** Opening a song, and finding its tempo and key. */
import {
  aboutDecoded,
  aboutUnreadSound,
  type Channels,
  decodeAudioFile,
  inBackground,
  mixToMono,
  toStereo,
} from '../../audio/dsp';
import { isCancel, pickFiles, SOUND_FILES, showToast, withBusy } from '../../shell';
import { drawSong } from './operations';
import { sgPause } from './player';
import { forgetProcessed } from './processed';
import { NEW_SONG, SG } from './state';
import { releaseSong } from './voices';

/**
 * Pauses twice. The first call silences the old song and outdates what is still being made of it,
 * before its sound is let go. The second takes the resting place from the new state.
 */
function reset(name: string, ch: Channels | null, sr: number): void {
  sgPause(true);
  releaseSong();
  forgetProcessed();
  Object.assign(SG, NEW_SONG, { name, ch, sr, len: ch?.[0]?.length ?? 0 });
  sgPause(true);
}

/** Makes sound the open song. What can't be found out about it stays open. */
export async function sgSet(
  ch: Channels,
  sr: number,
  name: string,
  credits: readonly string[] = [],
): Promise<void> {
  // This very array is also the mark of the open song: later code compares it by identity.
  const song = toStereo(ch);
  reset(name, song, sr);
  SG.credits = credits;
  await withBusy('Finding tempo and key', async ({ progress }) => {
    try {
      const mono = mixToMono(song);
      progress(0.2);
      const tempo = await inBackground('estimateTempo', [mono, sr]);
      progress(0.55);
      const key = await inBackground('detectKey', [mono, sr]);
      // Another song may have been opened during the waits, and must not get this one's tempo and
      // key.
      if (SG.ch !== song) return;
      // Without a tempo, `bpm` and `beat0` stay as the reset left them.
      Object.assign(SG, { key, ...(tempo ? { bpm: tempo.bpm, beat0: tempo.beat0 } : {}) });
    } catch {
      // Without them the song still plays.
    }
  });
  drawSong();
}

export async function sgOpenFile(file: File): Promise<void> {
  try {
    const sound = await withBusy('Opening song', (_, signal) => decodeAudioFile(file, { signal }), {
      cancellable: true,
    });
    // Only the last extension goes: "a.b.mp3" becomes "a.b".
    await sgSet(sound.ch, sound.sr, file.name.replace(/\.[^.]*$/, ''));
    const flaws = aboutDecoded(sound);
    if (flaws) showToast(`Opened ${file.name}. ${flaws}`, 'warn');
  } catch (error) {
    if (isCancel(error)) return;
    showToast(await aboutUnreadSound([[file, error]], () => `Couldn't open ${file.name}.`), 'warn');
  }
}

export async function chooseSong(): Promise<void> {
  const [file] = await pickFiles({ accept: SOUND_FILES, multiple: false });
  if (file) await sgOpenFile(file);
}

export function closeSong(): void {
  // Without channels the length is 0 and the view shows its empty screen.
  reset('', null, 44_100);
}
