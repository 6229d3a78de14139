/** All projects of a kind: clips, mixes, beats or songs. */
import {
  confirmDialog,
  formatTime,
  openProjectsList,
  pickProjectFile,
  promptText,
  Store,
  showToast,
  withBusy,
} from '../../shell';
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
  if (!time) return '';
  const date = new Date(time);
  return date.toDateString() === new Date().toDateString()
    ? date.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })
    : date.toLocaleDateString(undefined, { day: 'numeric', month: 'short' });
}

async function rename(id: ProjectKindId, entry: SavedProjectRecord): Promise<void> {
  const name = await promptText('Rename', entry.name);
  if (name) await renameProject(id, entry.id, name);
}

async function duplicate(id: ProjectKindId, entry: SavedProjectRecord): Promise<void> {
  const { family } = keptKind(id);
  await withBusy(
    'Copying project',
    async () => {
      const record = await Store.get(family.key(entry.id));
      if (typeof record !== 'object' || record === null) throw new Error('Only its entry is left.');
      const name = `${entry.name || 'Project'} copy`;
      await family.add({ ...record, name }, { ...entry, name });
    },
    { after: 300 },
  );
}

async function remove(id: ProjectKindId, entry: SavedProjectRecord): Promise<void> {
  const sure = await confirmDialog(
    `Delete “${entry.name}”?`,
    'It is removed from this browser for good. Save it as a project file first if you want to keep a copy.',
    'Delete',
  );
  if (!sure) return;
  const { family, kind, open, keeper } = keptKind(id);
  if (await keeper.remove(entry.id)) {
    kind.clear();
    family.remember(null);
    if (!kind.named) open.name = '';
  }
  await kind.noteRenamed?.(entry.id, null);
  showToast(`Deleted “${entry.name}”`);
}

export async function showProjects(id: ProjectKindId): Promise<void> {
  // So that its card shows it as it is now.
  await pjSaveNow(id);
  const { kind, open } = keptKind(id);
  openProjectsList<SavedProjectRecord>({
    title: kind.title,
    one: kind.one,
    icon: 'wave',
    entries: await pjList(id).catch(() => null),
    openId: open.id,
    about: ({ dur, sub, updated }) =>
      [dur ? formatTime(dur, 0) : '', sub, pjDateLabel(updated)].filter(Boolean).join(' · '),
    whenEmpty:
      'Nothing saved yet. Everything you make here is saved automatically as you work, and shows up in this list.',
    note: 'Projects are kept in this browser on this device. To move one to another computer, choose ••• then “Save as a project file”.',
    startNew: () => void startNewProject(id),
    openFile: () => void pickProjectFile(),
    choose: (entry) => void pjOpen(id, entry.id),
    saveFile: (entry) => void pjWriteFile(id, entry.id),
    rename: (entry) => rename(id, entry),
    duplicate: (entry) => duplicate(id, entry),
    remove: (entry) => remove(id, entry),
    showAgain: () => showProjects(id),
  });
}
