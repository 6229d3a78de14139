/** "Edit in": something from the video is opened in the editor that it came from, or in the one for its kind. */
import { decodeAudioFile } from '../../audio/dsp';
import { A, openInEditor } from '../../audio/editor';
import { IM, imOpenProject, openLastDesign, savedDesigns, showDesignEditor } from '../../image/core';
import { openProjectId, pjHas, pjOpen, pjSaveNow, SG } from '../../music';
import { arrive, isCancel, showFailure, withBusy } from '../../shell';
import { type MediaRecord, projSaveNow, VX } from '../../video/core';
import { noteVersion } from './clip-copies';
import { followClip, openClipKey } from './editors/audio';
import { hasPage, openAsDesign, openPageId, showPage } from './editors/image';
import { openSongOf } from './editors/music';
import { setLink } from './link';
import { noteTakenSound, takenSound } from './taken-sound';
import type { EditorKey, What } from './types';

/** What was opened for a copy. `null`: nothing has changed, and the user knows why. */
interface Opened {
  src: EditorKey;
  what?: What;
  page?: string | undefined;
  isOpen(): boolean;
}

const KINDS = { beats: 'beat', keys: 'keys', mix: 'mix' } as const;
type ProjectEditor = keyof typeof KINDS;

const isProjectEditor = (editor: EditorKey): editor is ProjectEditor => Object.hasOwn(KINDS, editor);

/** What stands behind the editor's name in the key. */
const rest = ({ from }: MediaRecord) => from?.key.split(':').slice(1).join(':') ?? '';

async function soundOf(media: MediaRecord) {
  try {
    const sound = await withBusy('Opening the sound', (_, signal) => decodeAudioFile(media.file, { signal }), {
      cancellable: true,
    });
    return { ...sound, credits: VX.credits };
  } catch (error) {
    if (!isCancel(error)) showFailure(error, "Couldn't open that sound.");
    return null;
  }
}

async function openSound(media: MediaRecord): Promise<Opened | null> {
  const question = 'The sound from the video opens there.';
  if (!(await openInEditor(() => soundOf(media), media.name, question))) return null;
  noteVersion(media, A.version);
  return { src: 'audio', isOpen: followClip() };
}

/** Where its project has gone, or never was one, the sound itself can still be changed. */
async function openProjectOf(media: MediaRecord, editor: ProjectEditor): Promise<Opened | null> {
  const kind = KINDS[editor];
  const project = rest(media);
  if (!project || !(await pjHas(kind, project))) {
    const isUnkept = !project && (await pjSaveNow(kind)) === null && openProjectId(kind) === null;
    if (!isUnkept || editor !== 'mix') return openSound(media);
    await arrive('mix');
    return { src: 'mix', isOpen: () => openProjectId('mix') === null };
  }
  if (!(await pjOpen(kind, project))) return null;
  return { src: editor, isOpen: () => openProjectId(kind) === project };
}

async function openSong(media: MediaRecord): Promise<Opened | null> {
  const { name, ...from } = media.from!;
  if (!(await openSongOf({ ...from, name: name || media.name }, () => soundOf(media)))) return null;
  const { ch } = SG;
  return { src: 'song', isOpen: () => SG.ch === ch };
}

async function openDesignOf(media: MediaRecord): Promise<Opened | null> {
  const isFilm = media.kind === 'video';
  // Of films, and of pictures that were sent by earlier releases, the page isn't known.
  const [design, part] = media.from?.src === 'image' ? rest(media).split(':') : [];
  await arrive('image');
  await openLastDesign().catch(() => {});
  const isKept = design && (await savedDesigns.list().catch(() => [])).some(({ id }) => id === design);
  if (isKept && IM.pid !== design && !(await imOpenProject(design))) return null;
  if (isKept && (isFilm || !part || showPage(part))) showDesignEditor(true);
  else if (!(await openAsDesign(media.file))) return null;
  const { pid } = IM;
  if (isFilm) return { src: 'image', what: 'video', isOpen: () => IM.pid === pid };
  const page = openPageId()!;
  return { src: 'image', what: 'pic', page, isOpen: () => IM.pid === pid && hasPage(page) };
}

function open(editor: EditorKey, media: MediaRecord): Promise<Opened | null> {
  if (isProjectEditor(editor)) return openProjectOf(media, editor);
  if (editor === 'song') return openSong(media);
  return editor === 'image' ? openDesignOf(media) : openSound(media);
}

/** Sent later than the way back is there, it still takes the place of what it was. */
async function noteOpened(media: MediaRecord, { isOpen }: Opened): Promise<void> {
  const key = await openClipKey();
  if (!isOpen()) return;
  media.openedAs = key;
  noteTakenSound(takenSound(media.from?.key), key);
  await projSaveNow();
}

export async function openSourceEditor(editor: EditorKey, media: MediaRecord): Promise<void> {
  const { pid } = VX;
  const opened = await open(editor, media);
  if (!opened) return;
  const { id: mediaId, name } = media;
  setLink({ to: 'video', what: 'all', mediaId, pid, name, ...opened });
  if (opened.src === 'audio') await noteOpened(media, opened);
}
