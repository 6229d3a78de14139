/** The audio editor's clip, and what becomes one. */
import { A, chosenPart, inTurn, keepClip, scheduleSave, setAudio, sliceAudio } from '../../../audio/editor';
import { openProjectId, pjIdNow, pjSaveNow } from '../../../music';
import { confirmDialog, loadView, showToast, withBusy } from '../../../shell';
import { nameOfSample, noteSound } from '../clip-copies';
import { noteTakenSound, takenSound } from '../taken-sound';
import type { HeldSound, SendOptions, SentItem } from '../types';

const SLOW_MS = 300;

const keyOf = (clip: string) => `audio:${clip}`;

/** What the open clip is called wherever copies of it are. */
export const openClipKey = async () => keyOf((await pjIdNow('audio')) ?? A.name);

/** What is selected, unless that is all of the clip. */
const selectedPart = () => {
  const sel = chosenPart();
  return sel && sel.b - sel.a < A.len ? sel : null;
};

export async function clipToSend({ part }: SendOptions = {}): Promise<SentItem | null> {
  await loadView('audio');
  // With the edit that was made just before.
  const { ch, sr, sel, name, credits, version } = await inTurn(async () => ({ ...A, sel: selectedPart() }));
  if (!ch?.[0]?.length) {
    showToast('Open or record a clip first.');
    return null;
  }
  return withBusy(
    'Preparing the sound',
    async () => {
      await pjSaveNow('audio');
      const key = await openClipKey();
      const whole = { kind: 'audio', ch, sr, name, key, src: 'audio', credits } as const;
      if (!part || !sel) return { ...whole, version, taken: takenSound(key) };
      const cut = await sliceAudio(sel.a, sel.b, ch);
      return { ...whole, ch: cut, name: `${name} (part)`, key: `${key}:${nameOfSample(version, sel.a)}` };
    },
    { after: SLOW_MS },
  );
}

export async function hasSelection(): Promise<boolean> {
  await loadView('audio');
  return selectedPart() !== null;
}

export async function heldClip(): Promise<HeldSound> {
  const key = keyOf(openProjectId('audio') ?? '');
  return { keys: [key], taken: takenSound(key) };
}

/** The name of the clip that is kept, or an empty one; `null`: the user stays with it. */
async function makeRoom(): Promise<string | null> {
  const { name } = A;
  if (A.len === 0 || A.isExample) return '';
  if (await keepClip()) return name;
  if (!A.dirty) return '';
  const agreed = await confirmDialog(
    'Replace the clip in the audio editor?',
    'The clip that is open there now is replaced. Export it first if you want to keep it.',
    'Replace',
  );
  return agreed ? '' : null;
}

export async function putIntoEditor(item: SentItem): Promise<string | null> {
  if (item.kind !== 'audio') return null;
  await loadView('audio');
  const kept = await makeRoom();
  if (kept === null) return null;
  setAudio([...item.ch], item.sr, item.name, { credits: item.credits });
  A.dirty = true;
  scheduleSave();
  noteTakenSound(item.taken, await openClipKey());
  const told = 'Opened in the audio editor';
  return kept ? `${told}. “${kept}” is kept in your audio projects` : told;
}

/** Counts the clips that have been opened. */
let clip = 0;

export function install(): void {
  setAudio.extend('copies know their clip', (next) => (ch, sr, name, options) => {
    // Another tab's changes to the same clip don't make it another one.
    const isSame = options?.projectId !== undefined && options.projectId === openProjectId('audio');
    if (!isSame) clip++;
    next(ch, sr, name, options);
    noteSound({ ch, version: A.version });
  });
}

/** Tells whether the editor still holds the clip that it holds now. */
export function followClip(): () => boolean {
  const now = clip;
  return () => clip === now && A.ch !== null;
}
