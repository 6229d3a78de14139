/** The video: all of it, a frame or its sound; and what is put into it. */
import { Failure, loadView, showToast, withBusy, yieldToEventLoop } from '../../../shell';
import {
  aspectFor,
  edit,
  exportedDocument,
  type MediaRecord,
  mayLeaveVideo,
  mixWhole,
  projSaveNow,
  SOUND_RATE,
  usedMedia,
  VX,
  vAddMedia,
  vDuration,
  vExportRun,
  vLoad,
  vOpenProject,
  vOutSize,
  vPause,
  vRefresh,
  vSaveSoon,
  vSeek,
  vSelect,
} from '../../../video/core';
import { frameCanvasAt } from '../../../video/finish';
import { addMusicCredit } from '../../../video/tools';
import { afterCuts } from '../clip-copies';
import { asFilmSound, backAnotherWay, filmChange, isSilent, muteOldSounds, takenNow } from '../film-sound';
import { sentItemFile } from '../item-file';
import { stLink } from '../link';
import { importSent, type Replaced, replaceSentMedia } from '../replace-media';
import { noteTakenSound } from '../taken-sound';
import {
  type HeldSound,
  isCopyOf,
  type ReturnLink,
  type SendOptions,
  type SentItem,
  type VideoLink,
} from '../types';
import { joinVersions, versionsOf } from '../versions';

const EXPORTED = { res: '1080', fps: 30, q: 'high', codec: 'avc', returnBlob: true } as const;
const TENTHS = 10;

export async function videoToSend({ what }: SendOptions = {}): Promise<SentItem | null> {
  await loadView('video');
  await vLoad();
  if (vDuration() === 0) {
    showToast('Add a video or photo first.');
    return null;
  }
  vPause();
  const project = exportedDocument();
  const { pname: name, time, credits } = VX;
  const key = `video:${VX.pid}`;
  if (what === 'sound') {
    const ch = await withBusy('Mixing the sound', ({ progress }) =>
      mixWhole(project, 0, vDuration(project), progress),
    );
    const from = { name: `${name} (sound)`, key: `${key}:sound`, src: 'video', credits };
    const taken = takenNow(project);
    noteTakenSound(taken, from.key);
    return { kind: 'audio', ch, sr: SOUND_RATE, ...from, taken };
  }
  if (what === 'frame') {
    const frame = await frameCanvasAt(time, ...vOutSize('1080'));
    const blob = await frame?.convertToBlob({ type: 'image/png' });
    const at = `${key}:frame:${Math.round(time * TENTHS)}`;
    return blob ? { kind: 'image', blob, name: `${name} frame`, key: at, src: 'video' } : null;
  }
  const film = await vExportRun({ ...EXPORTED, name }, project);
  return film instanceof Blob ? { kind: 'video', blob: film, name, key, src: 'video', credits } : null;
}

export async function openVideoId(): Promise<string | null> {
  await loadView('video');
  await vLoad();
  return VX.pid;
}

const copiesOf = (item: Pick<SentItem, 'key' | 'oldKey'>) =>
  [...VX.media.values()].filter(({ from, openedAs }) => isCopyOf(item, from) || openedAs === item.key);

export function forgetOpened({ mediaId, pid }: VideoLink): void {
  const media = VX.pid === pid ? VX.media.get(mediaId) : null;
  if (!media?.openedAs) return;
  delete media.openedAs;
  vSaveSoon();
}

function usedOne(copies: readonly MediaRecord[]): MediaRecord | undefined {
  const used = usedMedia();
  return copies.find(({ id }) => used.has(id));
}

const playedOne = (copies: readonly MediaRecord[]) => usedOne(copies.filter((copy) => !isSilent(copy)));

/** Whether that is the sound of the open video, and whether that has it back already, or a part of it. */
export async function stateOfSound({ keys, taken }: HeldSound): Promise<'taken' | 'back' | null> {
  if (taken?.video !== (await openVideoId())) return null;
  return playedOne(keys.flatMap((key) => copiesOf({ key }))) ? 'back' : 'taken';
}

/** The video that the copy belongs to is opened again. False: the user stays with the open one. */
async function openLinked({ ret }: SendOptions): Promise<boolean> {
  if (ret?.to !== 'video' || ret.pid === VX.pid) return true;
  if (!(await mayLeaveVideo())) return false;
  if (ret.pid === null || !(await vOpenProject(ret.pid))) throw new Failure('gone');
  vRefresh();
  return true;
}

export async function putIntoVideo(item: SentItem, options: SendOptions = {}): Promise<string | null> {
  await loadView('video');
  await vLoad();
  if (!(await openLinked(options))) return null;
  return withBusy('Sending to Video', async () => {
    await yieldToEventLoop();
    vPause();
    const said = await place(item, await sentItemFile(item), options);
    // It stays true when the page is closed right after it was read.
    if (VX.pid) await projSaveNow();
    return said;
  });
}

async function place(
  item: SentItem,
  file: File,
  { ret, asNew, where, oldSounds }: SendOptions,
): Promise<string> {
  const linked = ret?.to === 'video' ? VX.media.get(ret.mediaId) : undefined;
  const copies = linked ? [linked] : asNew ? [] : copiesOf(item);
  const sound = (linked || oldSounds) && item.kind === 'audio' ? item : null;
  const taken = sound?.taken?.video === VX.pid ? sound.taken : undefined;
  const own = linked ?? (taken ? playedOne(copies) : usedOne(copies));
  const copy = own ?? (taken && oldSounds === 'mute' ? backAnotherWay(taken) : undefined);
  const cuts = sound && taken && afterCuts(sound, own?.duration ?? taken.mixed ?? taken.seconds, copy);
  // Once it is back, it is cut with the film; but not a beginning that had been cut off by then.
  const filmIs = taken && (!copy || cuts!.later < 0) ? filmChange(taken) : null;
  const change = filmIs ?? ((sound?.isInTime ?? cuts?.isInTime ?? true) ? null : 'Its length has changed');
  const late = change ? `. ${change}, so listen whether it is still in time` : '';
  noteTakenSound(taken, item.key);
  if (copy) {
    const ids = (own ? copies : [copy]).map(({ id }) => id);
    const replaced = await replaceSentMedia(ids, file, item);
    // A mix may go on behind the film.
    if (taken && !change) replaced.isUnsure = false;
    const told = linked ? 'Updated in your video' : 'Updated everywhere it is used in your video';
    return tellReplaced(told, replaced, ret) + (replaced.isUnsure ? '' : late);
  }
  const media = await importSent(file, item);
  // Copies that nobody uses any more would only stand beside the new one.
  for (const copy of copies) copy.hiddenInBin = true;
  joinVersions(new Set([media, ...copies.flatMap((copy) => [...versionsOf(copy)])]));
  edit(() => {
    if (VX.v1.length === 0 && media.kind !== 'audio') VX.aspect = aspectFor(media.width, media.height);
    if (taken && oldSounds === 'mute') muteOldSounds(taken);
    if (cuts) vSeek(cuts.later);
    vSelect(vAddMedia(media, where === 'ovl' ? 'ovl' : undefined));
    if (taken && cuts) {
      // As loud as it was, to its very end: others come in as music.
      const like = { volume: 1, autoFade: false, ...asFilmSound(taken, media.duration) };
      Object.assign(VX.audio.at(-1)!, { ...like, start: cuts.later });
    }
    item.credits?.forEach(addMusicCredit);
  });
  followLinked(media, ret);
  return `Added to your video${late}`;
}

function tellReplaced(told: string, { media, isUnsure }: Replaced, ret: ReturnLink | undefined): string {
  followLinked(media, ret);
  return isUnsure ? `${told}. Its length has changed, so listen to where you had cut it` : told;
}

/** Where this was a new version of what is being changed, the next "Update" is for that. */
function followLinked(media: MediaRecord, sent: ReturnLink | undefined): void {
  const { ret } = stLink;
  if (ret?.to !== 'video') return;
  const before = VX.media.get(ret.mediaId);
  const isItsNext = ret === sent || (before && versionsOf(media).has(before));
  if (isItsNext) Object.assign(ret, { mediaId: media.id, name: media.name });
}
