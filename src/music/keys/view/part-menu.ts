/** What can be done with the current part. */
import { byId, type ContextMenuItem, showContextMenu } from '../../../shell';
import { ksConnectMidi } from '../keyboard';
import { ksAddPart, ksCanRedo, ksPushUndo, ksRedo, ksUndo } from '../song';
import { currentPart, KS, MAX_PARTS, type PianoRollPart } from '../state';
import { fixToKey, isDrumPart } from './notes';
import { change, choosePart, renamePart } from './song-actions';

/**
 * The notes are cloned deeply, so editing the copy leaves the original's notes alone; mute and
 * solo are not taken along. There is no need for change() here, since choosePart clears the
 * selection, redraws and saves.
 */
function duplicate({ inst, name, notes, vol, pan, rev, dly }: PianoRollPart): void {
  ksPushUndo();
  const copy = ksAddPart(inst, `${name} copy`);
  Object.assign(copy, { notes: structuredClone(notes), vol, pan, rev, dly });
  choosePart(KS.parts.length - 1);
}

/** Notes that would leave the grid stay where they are. */
function moveByOctave({ notes }: PianoRollPart, semitones: number): void {
  for (const note of notes) {
    // Each note is judged alone, so a chord can change its shape: with KS.hi at 96, notes 80 and
    // 90 sent up become 92 and 90, and sent down again 80 and 78.
    const moved = note.p + semitones;
    if (moved >= KS.lo && moved <= KS.hi) note.p = moved;
  }
}

function remove(part: PianoRollPart): void {
  change(() => {
    const index = KS.parts.indexOf(part);
    KS.parts.splice(index, 1);
    // The part before the removed one becomes current: removing index 2 leaves 1, while removing
    // index 0 keeps 0, now the part that followed.
    KS.cur = Math.max(0, index - 1);
  }, `Removed “${part.name}”`);
}

function partMenu(part: PianoRollPart): readonly ContextMenuItem[] {
  const hasNotes = part.notes.length > 0;
  // Gives one item or none, so that spreading it leaves out a row that isn't offered.
  const row = (
    icon: string,
    label: string,
    action: () => void,
    isOffered = true,
    shortcut = '',
  ): ContextMenuItem[] => (isOffered ? [[icon, label, shortcut, action, true]] : []);
  const octave = (semitones: number) => () => change(() => moveByOctave(part, semitones));
  const fix = () =>
    change(() => {
      // Two notes can end on one pitch: in C major, 61 goes down to 60, where another may already
      // be.
      for (const note of part.notes) note.p = fixToKey(note.p);
    });
  const clear = () =>
    change(() => {
      part.notes = [];
    }, 'Part cleared');
  // Rename and duplicate stay outside change() because they push their own undo step.
  return [
    ...row('text', 'Rename part…', () => void renamePart()),
    ...row('copy', 'Duplicate part', () => duplicate(part), KS.parts.length < MAX_PARTS),
    ...row('up', 'Move notes up an octave', octave(12), hasNotes),
    ...row('down', 'Move notes down an octave', octave(-12), hasNotes),
    ...row('magnet', 'Fix notes to the key', fix, hasNotes && KS.scale !== 'chromatic' && !isDrumPart(part)),
    ...row('undo', 'Undo', ksUndo, KS.undo.length > 0, 'Ctrl+Z'),
    ...row('redo', 'Redo', ksRedo, ksCanRedo(), 'Ctrl+Shift+Z'),
    ...row('keys', 'Connect a MIDI keyboard', () => void ksConnectMidi()),
    null,
    ...row('eraser', 'Clear this part', clear, hasNotes),
    ...row('del', 'Remove this part', () => remove(part), KS.parts.length > 1),
  ];
}

export function openPartMenu(): void {
  const part = currentPart();
  if (!part) return;
  const { left, bottom } = byId('ksMore').getBoundingClientRect();
  showContextMenu(partMenu(part), left, bottom + 6);
}
