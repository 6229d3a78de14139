/** All projects of a kind: clips, mixes, beats or songs. */
import { formatTime, openProjectsList, showToast } from '../../shell';
import {
  keptKind,
  type ProjectKindId,
  pjList,
  pjOpen,
  pjSaveNow,
  renameProject,
  type SavedProjectRecord,
  startNewProject,
} from './kinds';
import { pjWriteFile } from './project-file';

/** The time of today's projects, the day of older ones. */
export function pjDateLabel(time: number): string {
  // A time of 0 gives an empty label, which the list's line of details drops together with its
  // separator.
  if (!time) return '';
  const date = new Date(time);
  // Calendar days are compared, not hours passed: something saved at 23:50 shows its date, not its
  // time, twenty minutes later.
  return date.toDateString() === new Date().toDateString()
    ? date.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })
    : date.toLocaleDateString(undefined, { day: 'numeric', month: 'short' });
}

async function remove(id: ProjectKindId, entry: SavedProjectRecord): Promise<void> {
  const { family, kind, open, keeper } = keptKind(id);
  // Only a truthy answer empties the editor and forgets the remembered id; otherwise the open work
  // stays untouched.
  if (await keeper.remove(entry.id)) {
    kind.clear();
    family.remember(null);
    if (!kind.named) open.name = '';
  }
  // Runs in both cases, with null where a rename would hand over a name. Kinds without this hook
  // skip it.
  await kind.noteRenamed?.(entry.id, null);
  showToast(`Deleted “${entry.name}”`);
}

export async function showProjects(id: ProjectKindId): Promise<void> {
  // So that its card shows it as it is now.
  await pjSaveNow(id);
  // Read after the save, since work that had no project yet may have got its id there, and the
  // list is told which one is open.
  const { kind, family, open } = keptKind(id);
  await openProjectsList<SavedProjectRecord>({
    title: kind.title,
    one: kind.one,
    icon: 'wave',
    family,
    entries: () => pjList(id),
    openId: open.id,
    // Empty pieces vanish with their dots: a duration of 0 with "3 tracks" starts at "3 tracks".
    about: ({ dur, sub, updated }) =>
      [dur ? formatTime(dur, 0) : '', sub, pjDateLabel(updated)].filter(Boolean).join(' · '),
    whenEmpty:
      'Nothing saved yet. Everything you make here is saved automatically as you work, and shows up in this list.',
    note: 'Projects are kept in this browser on this device. To move one to another computer, choose ••• then “Save as a project file”.',
    startNew: () => void startNewProject(id),
    choose: (entry) => void pjOpen(id, entry.id),
    saveFile: (entry) => void pjWriteFile(id, entry.id),
    rename: (entry, name) => renameProject(id, entry.id, name),
    question: ({ name }) => ({
      title: `Delete “${name}”?`,
      text: 'It is removed from this browser for good. Save it as a project file first if you want to keep a copy.',
    }),
    remove: (entry) => remove(id, entry),
    // Goes through the whole function again, so the open work is saved and its id read afresh.
    showAgain: () => showProjects(id),
  });
}
