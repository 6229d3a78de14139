/** The multitrack: its mix, and tracks that come from elsewhere or are changed there. */
import { allCredits, type Channels, resample, type SoundForMixer, toStereo } from '../../../audio/dsp';
import { A } from '../../../audio/editor';
import {
  type ClipPart,
  clipPart,
  isTrackHeard,
  type MixTrack,
  MX,
  mixEdited,
  mixForFile,
  mixRate,
  mixReady,
  mixZoomFit,
  mxAdd,
  noteClipPart,
  openTrackInEditor,
  saveMixSoon,
  stopMix,
} from '../../../audio/mix';
import { openProjectId, pjIdNow, pjOpen, pjSaveNow } from '../../../music';
import { Failure, go, loadView, showToast, withBusy } from '../../../shell';
import { changesSince, noteSound } from '../clip-copies';
import { setLink, stLink } from '../link';
import { noteTakenSound, takenSound } from '../taken-sound';
import {
  type HeldSound,
  isCopyOf,
  type MixLink,
  type SendOptions,
  type SentItem,
  type SentSound,
} from '../types';
import { followClip, openClipKey } from './audio';
import { changeClip } from './new-sound';

/** Seconds. */
const NOTICED = 0.05;

const takenAs = ({ ch, from }: MixTrack) => takenSound(clipPart(ch)?.key) ?? takenSound(from?.key);

/** The video's sound, where it is heard in the mix, which lasts so many seconds. */
function takenTrack(mixed?: number): Pick<SentSound, 'taken' | 'isInTime'> {
  const track = MX.tracks.find((track) => isTrackHeard(track) && takenAs(track));
  const taken = track && takenAs(track);
  if (!taken) return {};
  const isWhole = Math.abs(track.len / mixRate() - (taken.mixed ?? taken.seconds)) < NOTICED;
  const isInTime = isWhole && track.offset === track.in;
  return { taken: isInTime ? { ...taken, mixed } : taken, isInTime };
}

const keyOf = (project: string | null) => (project === null ? 'mix' : `mix:${project}`);

export async function heldMix(): Promise<HeldSound> {
  return { keys: [keyOf(openProjectId('mix'))], taken: takenTrack().taken };
}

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
      const from = { name: 'Mix', key: keyOf(project), src: 'mix', credits: allCredits(MX.tracks) };
      return {
        kind: 'audio',
        ch,
        sr: mixRate(),
        ...from,
        ...takenTrack(ch[0]!.length / mixRate()),
        note: quieter ? `It is ${quieter}` : undefined,
      };
    },
    { cancellable: true },
  );
}

const atMixRate = async ({ ch, sr }: Pick<SentSound, 'ch' | 'sr'>): Promise<Channels> =>
  resample(toStereo(ch), sr, MX.sr || sr);

/** A take of a track that is a copy of what comes now, or holds one. */
interface Copy {
  track: MixTrack;
  take: number;
  part: ClipPart;
}

const soundsOf = ({ ch, take, takes }: MixTrack): Channels[] =>
  takes?.map((one, at) => (at === take ? ch : one.ch)) ?? [ch];

/** For a clip that was opened from a take: the one that had been opened from it before. Undo may bring that one back. */
const openedBefore = new Map<string, { trackId: number; key: string }>();

function copiesOf(item: Pick<SentSound, 'key' | 'oldKey'>): Copy[] {
  const copies = MX.tracks.flatMap((track) => {
    const parts = soundsOf(track).map(clipPart);
    const take = parts.findIndex((part) => part?.key === item.key);
    if (take >= 0) return [{ track, take, part: parts[take]! }];
    if (!isCopyOf(item, track.from)) return [];
    const known = parts[track.take] ?? { key: item.key, sign: '' };
    return [{ track, take: track.take, part: { ...known, a: 0, b: track.len } }];
  });
  const before = openedBefore.get(item.key);
  if (copies.length > 0 || !before) return copies;
  return copiesOf(before).filter(({ track }) => track.id === before.trackId);
}

/** Where the clip that was opened from a track is found again. */
const placeOf = (track: MixTrack, part: ClipPart) => ({
  ...{ trackId: track.id, name: track.name, pid: openProjectId('mix') },
  ...{ part, start: track.offset - track.in + part.a },
});

/** What was opened elsewhere. None when it has been removed; fails when its mix has gone. */
async function linkedCopy({ trackId, pid, part }: MixLink): Promise<Copy | undefined> {
  const isOpen = openProjectId('mix') === pid;
  if (!isOpen && (pid === null || !(await pjOpen('mix', pid)))) throw new Failure('gone');
  const copies = copiesOf(part);
  return copies.find(({ track }) => track.id === trackId) ?? copies[0];
}

/** From now on the track isn't what was opened from it. */
export async function forgetOpened({ part }: MixLink): Promise<void> {
  for (const { track, take } of copiesOf(part)) {
    const ch = soundsOf(track)[take]!;
    noteClipPart(ch, { ...clipPart(ch)!, key: '' });
  }
  openedBefore.delete(part.key);
  await pjSaveNow('mix');
}

/** Tells whether all of them are surely still in time. */
async function updateCopies(
  copies: readonly Copy[],
  sound: Pick<SentSound, 'ch' | 'sr' | 'version' | 'credits'>,
): Promise<boolean> {
  const ch = await atMixRate(sound);
  const sign = noteSound(sound);
  let isSure = true;
  for (const copy of copies) {
    const { track, take, part } = copy;
    const changes = changesSince(part, sound, mixRate());
    copy.part = await changeClip(track, take, { ...part, sign }, ch, changes);
    track.credits = allCredits([track, sound]);
    isSure &&= changes !== null || !sound.version;
  }
  mixEdited();
  return isSure;
}

async function addCopy(item: SentSound, link: MixLink | null): Promise<Copy> {
  const { ch, sr, name, key, src, credits } = item;
  const wasEmpty = MX.tracks.length === 0;
  // What takes the place of a deleted take begins where that did.
  const later = link && changesSince(link.part, item, mixRate())?.later;
  const offset = link ? Math.max(0, link.start + (later ?? 0)) : 0;
  const track = await mxAdd(ch, sr, name, { from: { key, src, name }, credits, offset });
  const part = { key, sign: noteSound(item), a: 0, b: track.len };
  noteClipPart(track.ch, part);
  if (wasEmpty) mixZoomFit();
  mixEdited();
  return { track, take: 0, part };
}

export async function putIntoMix(item: SentItem, { ret, asNew }: SendOptions = {}): Promise<string | null> {
  if (item.kind !== 'audio') return null;
  await loadView('mix');
  await mixReady();
  await stopMix();
  // It may have to ask, so it comes before the overlay.
  const link = ret?.to === 'mix' ? ret : null;
  const linked = link && (await linkedCopy(link));
  const told = await withBusy('Sending to Multitrack', async () => {
    const copies = linked ? [linked] : asNew ? [] : copiesOf(item);
    const isSure = copies.length > 0 && (await updateCopies(copies, item));
    const { track, part } = copies[0] ?? (await addCopy(item, link));
    if (link && stLink.ret === link) Object.assign(link, placeOf(track, part));
    if (copies.length === 0) return 'Added to the multitrack';
    const told = 'Updated in the multitrack';
    const isHeard = copies.some(({ track, take }) => take === track.take);
    if (!isHeard) return `${told}, where another take is heard`;
    return isSure ? told : `${told}. Its length has changed, so listen whether it is still in time`;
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
    const { from, ch, sr, credits } = sound;
    const copies = from ? copiesOf(from) : [];
    if (from && copies.length > 0) await updateCopies(copies, { ch, sr, credits });
    else added.push(sound);
  }
  if (added.length > 0) await add(added);
  else go('mix');
}

export function install(): void {
  openTrackInEditor.extend('the way back', (next) => async (track) => {
    const { ch, in: a, out: b } = track;
    if (!(await next(track))) return false;
    const sign = noteSound({ ch: A.ch!, version: A.version });
    const isOpen = followClip();
    const part = { key: await openClipKey(), sign, a, b };
    const isWhole = a === 0 && b === track.len && track.offset === 0;
    if (isWhole) noteTakenSound(takenAs(track), part.key);
    const before = clipPart(ch);
    if (before) openedBefore.set(part.key, { trackId: track.id, key: before.key });
    // Whoever sends the clip the next day means this track, too.
    noteClipPart(ch, part);
    saveMixSoon();
    await pjIdNow('mix');
    setLink({ to: 'mix', src: 'audio', what: 'all', ...placeOf(track, part), isOpen });
    return true;
  });
}
