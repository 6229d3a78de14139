/** The multitrack: its mix, and tracks that come from elsewhere or are changed there. */
import { allCredits, type Channels, resample, type SoundForMixer, toStereo } from '../../../audio/dsp';
import { A } from '../../../audio/editor';
import {
  clipLength,
  findTrack,
  type MixTrack,
  MX,
  mixEdited,
  mixForFile,
  mixRate,
  mixReady,
  mixZoomFit,
  mxAdd,
  openTrackInEditor,
  stopMix,
} from '../../../audio/mix';
import { openProjectId, pjOpen, pjSaveNow } from '../../../music';
import { Failure, go, loadView, showToast, withBusy } from '../../../shell';
import { laterThan, noteVersion } from '../clip-copies';
import { setLink, stLink } from '../link';
import { isCopyOf, type MixLink, type SendOptions, type SentItem, type SentSound } from '../types';
import { followClip } from './audio';
import { withUsedPart, withWhole } from './new-sound';

export async function mixToSend(): Promise<SentItem | null> {
  await loadView('mix');
  await mixReady();
  if (MX.tracks.length === 0) {
    showToast('Add a track to the multitrack first.');
    return null;
  }
  await stopMix();
  return withBusy(
    'Mixing down',
    async ({ progress }, signal) => {
      const project = await pjSaveNow('mix');
      const mixed = await mixForFile({ onProgress: progress, signal });
      if (!mixed) return null;
      const { ch, quieter } = mixed;
      const key = project === null ? 'mix' : `mix:${project}`;
      const from = { name: 'Mix', key, src: 'mix', credits: allCredits(MX.tracks) };
      return { kind: 'audio', ch, sr: mixRate(), ...from, note: quieter ? `It is ${quieter}` : undefined };
    },
    { cancellable: true },
  );
}

const atMixRate = async ({ ch, sr }: Pick<SentSound, 'ch' | 'sr'>): Promise<Channels> =>
  resample(toStereo(ch), sr, MX.sr || sr);

/** Where the track is found again. */
const placeOf = (track: MixTrack) => ({
  trackId: track.id,
  name: track.name,
  pid: openProjectId('mix'),
  at: MX.tracks.indexOf(track),
  nextId: MX.nextId,
});

/** The track that was opened elsewhere. None when it has been removed; fails when its mix has gone. */
async function linkedTrack({ trackId, pid, at, name, nextId }: MixLink): Promise<MixTrack | undefined> {
  const isOpen = openProjectId('mix') === pid;
  if (!isOpen && (pid === null || !(await pjOpen('mix', pid)))) throw new Failure('gone');
  // The mix may have been left and opened again meanwhile, by anybody.
  const isAnew = MX.tracks.every(({ id }) => id >= nextId);
  const inPlace = isAnew && MX.tracks[at]?.name === name ? MX.tracks[at] : undefined;
  const track = findTrack(trackId) ?? inPlace;
  if (!track && !isOpen) throw new Failure('gone');
  return track;
}

/** In samples of the mix. */
const laterBy = (track: MixTrack, sound: Pick<SentSound, 'ch' | 'sr' | 'version'>) =>
  Math.round((laterThan(track.ch, sound) ?? 0) * mixRate());

async function updateTracks(
  sound: Pick<SentSound, 'key' | 'oldKey' | 'ch' | 'sr' | 'version'>,
): Promise<boolean> {
  const copies = MX.tracks.filter(({ from }) => isCopyOf(sound, from));
  if (copies.length === 0) return false;
  const ch = await atMixRate(sound);
  for (const track of copies) Object.assign(track, withWhole(track, ch, laterBy(track, sound)));
  noteVersion(ch, sound.version);
  mixEdited();
  return true;
}

export async function putIntoMix(item: SentItem, { ret, asNew }: SendOptions = {}): Promise<string | null> {
  if (item.kind !== 'audio') return null;
  await loadView('mix');
  await mixReady();
  await stopMix();
  // It may have to ask, so it comes before the overlay.
  const linked = ret?.to === 'mix' ? await linkedTrack(ret) : undefined;
  const told = await withBusy('Sending to Multitrack', async () => {
    if (ret?.to === 'mix' && linked) {
      const ch = await atMixRate(item);
      const isKnown = laterThan(linked.ch, item) !== null || ch[0]?.length === clipLength(linked);
      Object.assign(linked, await withUsedPart(linked, ch, laterBy(linked, item)));
      noteVersion(linked.ch, item.version);
      if (stLink.ret === ret) Object.assign(ret, placeOf(linked));
      mixEdited();
      const told = 'Updated in the multitrack';
      return isKnown ? told : `${told}. Its length has changed, so listen whether it is still in time`;
    }
    if (!asNew && (await updateTracks(item))) return 'Updated in the multitrack';
    const { ch, sr, name, key, src, credits } = item;
    const wasEmpty = MX.tracks.length === 0;
    const track = await mxAdd(ch, sr, name, { from: { key, src, name }, credits });
    noteVersion(track.ch, item.version);
    if (wasEmpty) mixZoomFit();
    mixEdited();
    return 'Added to the multitrack';
  });
  // It stays true when the page is closed right after it was read.
  await pjSaveNow('mix');
  return told;
}

/** Sounds that know where they come from take the place of their earlier copies; only the others are added. */
export async function receiveAgain(
  sounds: readonly SoundForMixer[],
  add: (sounds: readonly SoundForMixer[]) => Promise<void>,
): Promise<void> {
  await loadView('mix');
  await mixReady();
  await stopMix();
  const added: SoundForMixer[] = [];
  for (const sound of sounds) {
    const { from, ch, sr } = sound;
    if (!from || !(await updateTracks({ key: from.key, ch, sr }))) added.push(sound);
  }
  if (added.length > 0) await add(added);
  else go('mix');
}

export function install(): void {
  openTrackInEditor.extend('the way back', (next) => async (track) => {
    await pjSaveNow('mix');
    const place = placeOf(track);
    if (!(await next(track))) return false;
    noteVersion(track.ch, A.version);
    setLink({ to: 'mix', src: 'audio', what: 'all', ...place, isOpen: followClip() });
    return true;
  });
}
