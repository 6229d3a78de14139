/**
 * The editors whose work is kept as named projects without a Save button: clips, mixes, beats and songs. Each has at
 * most one project open.
 */
import * as v from 'valibot';
import {
  type Autosave,
  autosave,
  cleanFileName,
  confirmLeaving,
  drawView,
  go,
  hasStoppedPage,
  type ListEntry,
  listen,
  oneByOne,
  openMarked,
  type ProjectKeeper,
  projectKeeper,
  type RecordFamily,
  recordFamily,
  Store,
  type StoredProject,
  showToast,
  type ToastAction,
  type ViewKey,
  withBusy,
  yieldToEventLoop,
} from '../../shell';
import { type ProjectKindId, pjDialog } from './dialog';
import { signOf, soundsIn } from './sounds-in';

export { type ProjectKindId, pjDialog };

export interface SavedProjectRecord extends ListEntry {
  /** In seconds; 0 where that means nothing. */
  dur: number;
  /** "Stereo", "3 tracks", "120 BPM". */
  sub: string;
  /** The address of a picture, which holds the picture itself; empty when there is none. */
  thumb: string;
}

export type ProjectInfo = Pick<SavedProjectRecord, 'dur' | 'sub' | 'thumb'>;

/** What an editor brings, so that its work is kept. */
export interface ProjectKind<S extends object> {
  readonly id: ProjectKindId;
  /** Over the list of all, "Audio projects"; and one of them, "clip". */
  readonly title: string;
  readonly one: string;
  readonly view: ViewKey;
  /** Where the editor has a place of its own for the name. */
  readonly named?: { name: string };
  /** A setting can hold it, for when the store is too slow. */
  readonly isSmall?: boolean;
  /** The name of a new project, when so many are saved. */
  fresh(saved: number): string;
  /** Whether nothing is open that is worth saving. */
  empty(): boolean;
  /** A project from which everything was deleted stays stored as it was before. */
  keepsLast?: boolean;
  /** Whether the user has it elsewhere too, as the file that was opened. */
  isElsewhere?(): boolean;
  /** What is open, with the very sounds that the editor holds. What the editor changes in place is copied. */
  snap(): S;
  info(project: S): ProjectInfo;
  /** Checks what the store or a file holds; fails when it is no such project. */
  read(stored: unknown): S;
  /** Puts a project into the editor, in place of what was there. */
  load(project: S, name: string, id: string): void;
  clear(): void;
  /** Ends what would still change the project, such as a recording. */
  settle?(): Promise<void>;
  /** Whether it plays, say: then another tab's changes wait. */
  isBusy?(): boolean;
  /** How the last save went. */
  noteSaved?(kept: boolean): void;
  /** The project was stored, or opened: it is what the user worked on last. */
  noteLast?(id: string, project: S & { name: string }): Promise<unknown>;
  /** A stored project has another name, or none any more: it was deleted. */
  noteRenamed?(id: string, name: string | null): Promise<unknown>;
}

export interface KeptKind<S extends object = object> {
  readonly kind: ProjectKind<S>;
  readonly family: RecordFamily<SavedProjectRecord>;
  readonly keeper: ProjectKeeper;
  readonly autosave: Autosave;
  readonly open: { id: string | null; name: string };
  /** How many there are, as far as is known. */
  saved: number;
  /** The project that the editor has got back, while the store is still asked for it. */
  returning: string | null;
  /** Completes when that is the open project again, or can't be. */
  returned: Promise<unknown>;
  /** Completes when the project of the last visit is open again, or can't be. */
  resumed: Promise<unknown>;
  /** Of what takes the place of the open project, only one does so at a time: each keeps the one before it first. */
  readonly inTurn: ReturnType<typeof oneByOne>;
}

const Entry = v.looseObject({
  id: v.string(),
  name: v.fallback(v.string(), ''),
  updated: v.fallback(v.number(), 0),
  created: v.fallback(v.optional(v.number()), undefined),
  dur: v.fallback(v.number(), 0),
  sub: v.fallback(v.string(), ''),
  thumb: v.fallback(v.pipe(v.string(), v.startsWith('data:image/')), ''),
});

const kinds = new Map<ProjectKindId, KeptKind>();

export function keptKind(id: ProjectKindId): KeptKind {
  const kept = kinds.get(id);
  if (!kept) throw new Error(`Nobody keeps projects of the kind "${id}".`);
  return kept;
}

/** From now on the editor's work is kept. */
export function keepProjects<S extends object>(kind: ProjectKind<S>): KeptKind<S> {
  const family = recordFamily<SavedProjectRecord>({
    prefix: `pj:${kind.id}`,
    entry: Entry as v.GenericSchema<unknown, SavedProjectRecord>,
    idStart: 'a',
    openKey: `velmoran.pj.${kind.id}`,
  });
  const named = kind.named ?? { name: '' };
  const open = {
    id: null as string | null,
    get name() {
      return named.name;
    },
    set name(name) {
      named.name = name;
      if (!kind.named) drawView(kind.view);
    },
  };
  const timer = autosave(() => saveOpen(kept as unknown as KeptKind));
  const record = () => ({ ...kind.snap(), name: open.name });
  const keeper = projectKeeper<S & { name: string }, SavedProjectRecord>({
    family,
    autosave: timer,
    open,
    hasContent: () => !kind.empty() && !kind.isElsewhere?.(),
    record,
    ...(kind.isSmall && { lastMoment: record }),
    about: () => kind.info(kind.snap()),
    bulk: (project) => soundsIn(project ?? kind.snap()),
    signs: (project) => [signOf(project)],
    async afterWriting(id, project) {
      await kind.noteLast?.(id, project);
      return [];
    },
    reopen: async (id) => !kind.isBusy?.() && showUnlessChanged(kept, id),
  });
  const kept: KeptKind<S> = {
    ...{ kind, family, keeper, autosave: timer, open },
    ...{ saved: 0, returning: null, returned: Promise.resolve() },
    ...{ resumed: Promise.resolve(), inTurn: oneByOne() },
  };
  kinds.set(kind.id, kept as unknown as KeptKind);
  keeper.listen();
  listen(window, 'focus', () => void followName(kept).catch(() => {}));
  return kept;
}

/** Any tab may rename the project that is open here. */
async function followName<S extends object>({ family, open, autosave, keeper }: KeptKind<S>): Promise<void> {
  if (open.id === null) return;
  const listed = (await family.list()).find(({ id }) => id === open.id);
  const isNewer = !autosave.isDue() && !keeper.isSaving();
  if (listed && listed.name !== open.name && isNewer) open.name = listed.name;
}

const nameIn = (record: object) => ('name' in record && String(record.name)) || 'Untitled';

/** The page may have closed when it had stored a new project, but before the list knew. */
export async function listLast<S extends object>({ kind, family }: KeptKind<S>): Promise<void> {
  const entries = await pjList(kind.id);
  const last = family.remembered();
  if (last === null || entries.some(({ id }) => id === last)) return;
  const record = await Store.get(family.key(last));
  if (typeof record !== 'object' || record === null) return;
  const project = kind.read(record);
  const name = nameIn(record);
  await family.putEntry(last, { ...kind.info(project), name });
  await kind.noteLast?.(last, { ...project, name });
}

export function projectsAction(id: ProjectKindId): ToastAction {
  return { label: 'Projects', fn: () => void pjDialog(id) };
}

const withoutNumbers = (name: string) => name.replace(/\d+/g, '');

/** What somebody has called the open project; empty while it has the name that it began with, "Song 2" say. */
export function givenName(id: ProjectKindId): string {
  const { kind, open } = keptKind(id);
  const isFresh = withoutNumbers(open.name) === withoutNumbers(kind.fresh(0));
  return open.id === null || isFresh ? '' : open.name;
}

/** Fails when the store can't be read: that is no empty list. */
export async function pjList(id: ProjectKindId): Promise<SavedProjectRecord[]> {
  const kept = keptKind(id);
  const entries = await kept.family.list();
  kept.saved = entries.length;
  return entries;
}

function begin(kept: KeptKind, named = ''): void {
  const { kind, keeper } = kept;
  kept.returning = null;
  const fresh = kind.fresh(kept.saved++);
  keeper.becomeNew(named || kind.named?.name || fresh);
}

/** Whether there is something to store: also that nothing is left of a project. */
const hasWork = ({ kind, open }: KeptKind) => !kind.empty() || (open.id !== null && !kind.keepsLast);

/** Hours of sound take a while; nothing shows for shorter saves. */
const SHOW_SAVING_MS = 700;

/** Keeps what is open, while somebody waits for it; the id of its project, or `null` when it isn't kept. */
export function pjSaveNow(id: ProjectKindId): Promise<string | null> {
  return withBusy('Saving', () => saveOpen(keptKind(id)), { after: SHOW_SAVING_MS });
}

/** The project that the open work is, though it may not be stored yet; `null` when there is none. */
export function pjIdNow(id: ProjectKindId): string | null {
  const kept = keptKind(id);
  if (kept.open.id === null && hasWork(kept)) begin(kept);
  return kept.open.id;
}

async function saveOpen(kept: KeptKind): Promise<string | null> {
  const { kind, open, keeper } = kept;
  // Else it would be stored once more, as a copy. Redo may be faster still, and bring back another one.
  for (let last: unknown; kept.returning !== null && kept.returned !== last; ) await (last = kept.returned);
  if (!hasWork(kept)) return null;
  if (open.id === null) begin(kept);
  const saved = await keeper.save();
  kind.noteSaved?.(saved !== false);
  return saved ? open.id : null;
}

/** Called after each change. */
export function pjSaveSoon(id: ProjectKindId): void {
  const kept = keptKind(id);
  if (hasWork(kept)) kept.autosave.soon();
}

/**
 * Called at the moment when something else takes the editor: that will be a project of its own. Answers the name under
 * which the one that was open is kept, once it is.
 */
export async function pjLeave(id: ProjectKindId): Promise<string | null> {
  const kept = keptKind(id);
  const { kind, open, keeper } = kept;
  kept.returning = null;
  if (!hasWork(kept)) open.id = null;
  else if (open.id === null) begin(kept);
  const stored = keeper.leave();
  const { name } = open;
  if (!kind.named) open.name = '';
  return (await stored) ? name : null;
}

/** What the editor holds is this stored project from now on. */
function takeAsOpen(
  { family, keeper, open }: Pick<KeptKind, 'family' | 'keeper' | 'open'>,
  id: string,
  name: string,
  { version }: StoredProject,
): void {
  open.id = id;
  open.name = name;
  family.remember(id);
  keeper.noteOpened(version);
}

/**
 * Called at the moment when the editor gets back what was left for something else: its project is the open one again,
 * if it has one. Answers the project that is left now, if that has one.
 */
export function pjReturn(id: ProjectKindId, project: string | null): string | null {
  const kept = keptKind(id);
  const left = kept.open.id ?? kept.returning;
  // What was undone before it was kept needn't be.
  if (kept.open.id !== null) void pjLeave(id);
  kept.returning = project;
  if (project !== null) kept.returned = reopenReturned(kept, project).catch(() => {});
  return left;
}

async function reopenReturned(kept: KeptKind, project: string): Promise<void> {
  const { keeper, family, open, autosave } = kept;
  const stored = await keeper.read(project);
  const listed = stored && (await family.list()).find((entry) => entry.id === project);
  // Somebody may have gone on to another one meanwhile.
  if (kept.returning !== project || open.id !== null) return;
  kept.returning = null;
  if (!stored || !listed) return;
  takeAsOpen(kept, project, listed.name, stored);
  autosave.soon();
}

/** What is open is kept, or the user agrees to lose it. */
async function mayLeave({ kind, open }: KeptKind): Promise<boolean> {
  await kind.settle?.();
  if ((await pjSaveNow(kind.id)) !== null || kind.empty() || kind.isElsewhere?.()) return true;
  return confirmLeaving(kind.one, open.name || kind.fresh(0));
}

/**
 * Finished work takes the place of what is open, which is kept first, and will be a project of its own. `put` gets the
 * project that was left. Answers that one's name, or false: then the user keeps what is open, and nothing has changed.
 * Work that has a name of its own keeps it.
 */
export function replaceOpen(
  id: ProjectKindId,
  put: (left: string | null) => void,
  title = '',
): Promise<{ kept: string | null } | false> {
  const kept = keptKind(id);
  return kept.inTurn(async () => {
    // Until then the last visit's work would be taken for a new one.
    await kept.resumed;
    if (!(await mayLeave(kept))) return false;
    const { id: left, name } = kept.open;
    void pjLeave(id);
    put(left);
    const named = cleanFileName(title);
    if (named) begin(kept, named);
    return { kept: left === null ? null : name };
  });
}

/** Reads all of a stored project. What this gives puts it into the editor; `null` when there is none. */
async function readStored<S extends object>(kept: KeptKind<S>, id: string): Promise<(() => void) | null> {
  const { kind, family, keeper } = kept;
  const stored = await keeper.read(id);
  if (!stored) return null;
  const listed = (await family.list().catch(() => [])).find((entry) => entry.id === id);
  const project = kind.read({ ...stored.record, ...stored.lastMoment });
  const name = listed?.name || nameIn(stored.record);
  return () => {
    kind.load(project, name, id);
    takeAsOpen(kept, id, name, stored);
    // Nothing has changed: the editor asks to be saved whenever it gets something new.
    kept.autosave.cancel();
    if (stored.lastMoment) kept.autosave.soon();
    kind.noteSaved?.(true);
    kind.noteLast?.(id, { ...project, name }).catch(() => {});
  };
}

/** Puts a stored project into the editor, in place of what is open; false when it isn't there. */
export async function showStored<S extends object>(kept: KeptKind<S>, id: string): Promise<boolean> {
  const show = await readStored(kept, id);
  if (!show) return false;
  void pjLeave(kept.kind.id);
  show();
  return true;
}

/** For when the editor holds an older copy of it. Nobody who goes on there meanwhile is interrupted. */
async function showUnlessChanged<S extends object>(
  kept: KeptKind<S>,
  id: string,
  before = signOf(kept.kind.snap()),
): Promise<boolean> {
  const show = await readStored(kept, id);
  if (!show || signOf(kept.kind.snap()) !== before) return false;
  show();
  return true;
}

/** Brings back the project that was open at the last visit. */
export function resumeProject<S extends object>(kept: KeptKind<S>): Promise<void> {
  const resumed = resume(kept);
  kept.resumed = resumed.catch(() => {});
  return resumed;
}

async function resume<S extends object>(kept: KeptKind<S>): Promise<void> {
  const { kind, family } = kept;
  const last = family.remembered();
  const before = signOf(kind.snap());
  const reopen = async (id: string) => {
    if (await hasStoppedPage(id)) {
      const told = `Your last ${kind.one} stopped the editor when it was opened. It is kept in Projects.`;
      showToast(told, 'warn', projectsAction(kind.id));
    } else {
      await openMarked(id, () => showUnlessChanged(kept, id, before));
    }
  };
  await Promise.all([last !== null && reopen(last), listLast(kept)]);
}

/** Opens a project in place of the one that is open, which is kept first. */
export function pjOpen(id: ProjectKindId, project: string): Promise<boolean> {
  const kept = keptKind(id);
  return kept.inTurn(() => openKept(kept, project));
}

async function openKept(kept: KeptKind, project: string): Promise<boolean> {
  if (kept.open.id === project) {
    go(kept.kind.view);
    return true;
  }
  if (!(await mayLeave(kept))) return false;
  try {
    const entry = (await pjList(kept.kind.id)).find((other) => other.id === project);
    if (!entry) {
      showToast("That project isn't here any more.", 'warn');
      return false;
    }
    const isShown = await withBusy(entry.name ? `Opening ${entry.name}` : 'Opening project', async () => {
      await yieldToEventLoop();
      return showStored(kept, project);
    });
    if (!isShown) throw new Error('The list is all that is left of it.');
    go(kept.kind.view);
    showToast(`Opened “${kept.open.name}”`);
    return true;
  } catch {
    showToast("Couldn't open that project.", 'warn');
    return false;
  }
}

/** Empties the editor. What was open is kept, and the user told where. */
export async function startNewProject(id: ProjectKindId): Promise<void> {
  const kept = keptKind(id);
  const name = await kept.inTurn(async () => {
    if (!(await mayLeave(kept))) return false;
    const left = pjLeave(id);
    kept.kind.clear();
    return left;
  });
  if (name === false) return;
  const told = `Started a new ${kept.kind.one}`;
  if (name === null) showToast(told);
  else showToast(`${told}. “${name}” is saved in Projects`, '', projectsAction(id));
}

/** A name of which nothing is left changes nothing. */
export async function renameProject(id: ProjectKindId, project: string, typed: string): Promise<void> {
  const { kind, family, open } = keptKind(id);
  const name = cleanFileName(typed);
  if (!name) return;
  if (project === open.id) {
    open.name = name;
    await pjSaveNow(id);
    return;
  }
  await family.changeList((entries) =>
    entries.map((entry) => (entry.id === project ? { ...entry, name, updated: Date.now() } : entry)),
  );
  await kind.noteRenamed?.(project, name);
}
