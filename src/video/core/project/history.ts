/** The steps that can be gone back to, in words. */
import { type ContextMenuItem, showContextMenu } from '../../../shell';
import { vPause, vRefresh } from '../operations';
import type { UndoSnapshot } from '../types';
import { VX } from '../vx';
import { vSaveSoon } from './autosave';
import { applySnapshot, endOpenGestures, takeSnapshot } from './undo';

type Item = Record<string, unknown> & { id: number };

/**
 * The keys are the list names inside a snapshot, and their order decides which changes come first
 * in a label.
 */
const CHANGE_NOUNS = {
  v1: ['clip', 'clips'],
  ovl: ['overlay', 'overlays'],
  texts: ['text', 'texts'],
  audio: ['sound', 'sounds'],
} as const;

/** The first that applies says what was done to an item. */
const VERBS: readonly [fields: readonly string[], verb: string][] = [
  [['fx', 'nodes'], 'Changed colour'],
  [['key'], 'Changed green screen'],
  [['tr'], 'Changed transition'],
  [['xf', 'kf'], 'Moved or resized'],
  [['text'], 'Edited'],
  [['in', 'out', 'dur'], 'Trimmed'],
  [['start', 'lane'], 'Moved'],
];
/**
 * Tested against the name anywhere in it, and only for fields that no row of VERBS has claimed.
 */
const SOUND_FIELD = /vol|mute|afx|duck|fade|eq|comp/;

/** Of what was read from JSON. */
function same(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  const names = Object.keys(a);
  // Key order doesn't matter. A name that b lacks reads as undefined, which JSON never yields, so
  // {x: 1} and {y: 1} differ despite equal counts.
  return (
    names.length === Object.keys(b).length && names.every((name) => same(a[name as never], b[name as never]))
  );
}

function verbFor(before: Item, after: Item): string {
  // Names are taken from both sides, so a field that was added or dropped counts as changed too.
  const changed = [...new Set([...Object.keys(before), ...Object.keys(after)])].filter(
    (field) => !same(before[field], after[field]),
  );
  // The order of VERBS decides: with both "in" and "start" changed, the result is "Trimmed", since
  // that row precedes "Moved".
  const known = VERBS.find(([fields]) => fields.some((field) => changed.includes(field)));
  if (known) return known[1];
  if (changed.some((field) => SOUND_FIELD.test(field))) return 'Changed sound';
  return changed.includes('speed') ? 'Changed speed' : 'Changed';
}

function describeList(
  list: keyof typeof CHANGE_NOUNS,
  before: readonly Item[],
  after: readonly Item[],
): string[] {
  const old = new Map(before.map((item) => [item.id, item]));
  const now = new Set(after.map((item) => item.id));
  const added = after.filter((item) => !old.has(item.id));
  const removed = before.filter((item) => !now.has(item.id));
  const changed = after.filter((item) => old.has(item.id) && !same(old.get(item.id), item));
  const captions = list === 'texts' && [...before, ...after].some((item) => item['cap']);
  const [one, many] = captions ? ['caption', 'captions'] : CHANGE_NOUNS[list];
  const counted = (verb: string, { length }: readonly Item[]) =>
    `${verb} ${length > 1 ? `${length} ${many}` : one}`;

  // A split leaves one piece under its old id, changed, and adds the other under a new id. Clip 7
  // cut in two gives one added and one changed, hence "Split clip" and not "Added clip".
  if (added.length > 0 && removed.length === 0 && added.length === changed.length) return [`Split ${one}`];
  const parts: string[] = [];
  if (added.length > 0) parts.push(counted('Added', added));
  if (removed.length > 0) parts.push(counted('Deleted', removed));
  const [first] = changed;
  const was = first && old.get(first.id);
  // The verb comes from the first changed item alone, while the number counts them all.
  if (parts.length === 0 && first && was) parts.push(counted(verbFor(was, first), changed));
  // Compares ids by position. Additions and deletions shift positions as well, so this only counts
  // while nothing else was found.
  const reordered = before.some((item, i) => item.id !== after[i]?.id);
  if (list === 'v1' && parts.length === 0 && reordered) parts.push('Reordered clips');
  return parts;
}

type State = Readonly<Record<string, unknown>>;

/** What changed between two states: "Trimmed clip". */
export function describeChange(before: UndoSnapshot, after: UndoSnapshot): string {
  try {
    return describe(JSON.parse(before) as State, JSON.parse(after) as State);
  } catch {
    return 'Edit';
  }
}

function describe(old: State, now: State): string {
  const parts = (Object.keys(CHANGE_NOUNS) as (keyof typeof CHANGE_NOUNS)[]).flatMap((list) =>
    describeList(list, (old[list] ?? []) as Item[], (now[list] ?? []) as Item[]),
  );
  const differs = (...fields: string[]) => fields.some((field) => !same(old[field], now[field]));
  if (differs('markers', 'chapters')) parts.push('Markers');
  if (differs('aspect')) parts.push(`Format ${now['aspect']}`);
  if (differs('inPt', 'outPt')) parts.push('Set range');
  if (differs('tracks')) parts.push('Track on or off');
  if (differs('bg')) parts.push('Background');
  if (differs('mix')) parts.push('Mixer');
  // Two parts at most, with items before project settings; equal states give "Edit".
  return parts.slice(0, 2).join(', ') || 'Edit';
}

/** Goes to a state of the history by its place, the oldest being 0. */
export function vJumpHistory(index: number): void {
  endOpenGestures();
  vPause();
  // The current state lies in neither stack. Each turn below puts it on one and takes its
  // successor from the other, so no step is lost: with undo [A, B], current C and index 0, redo
  // ends as [C, B] and A is applied.
  let state = takeSnapshot();
  while (VX.undo.length > index) {
    VX.redo.push(state);
    state = VX.undo.pop()!;
  }
  // Stops when redo is empty, so an index that is too high ends at the newest state.
  while (VX.undo.length < index && VX.redo.length > 0) {
    VX.undo.push(state);
    state = VX.redo.pop()!;
  }
  applySnapshot(state);
  VX.sel = null;
  VX.msel = [];
  vRefresh();
  vSaveSoon();
}

/** The menu of all steps that can be gone back to. */
export function historyMenu(button: HTMLElement): void {
  // The next state to redo is last in its stack, so reversing makes the list run from oldest to
  // newest. A position in it is then the index that vJumpHistory takes.
  const states = [...VX.undo, takeSnapshot(), ...VX.redo.toReversed()];
  // Each is read once: with a thousand captions that takes longer than everything else.
  let before: State | null = null;
  const rows = states.map((text, i): ContextMenuItem => {
    const state = JSON.parse(text) as State;
    // A label tells what led to its state, by comparison with the one before; the oldest has none.
    const label = before ? describe(before, state) : 'Start';
    before = state;
    const now = i === VX.undo.length;
    return [
      now ? 'check' : i < VX.undo.length ? 'undo' : 'redo',
      label,
      now ? 'now' : '',
      () => vJumpHistory(i),
      true,
    ];
  });
  const { left, bottom } = button.getBoundingClientRect();
  // Newest on top. Each row keeps the index it was made with, so reversing doesn't change where it
  // leads.
  showContextMenu(rows.toReversed(), left, bottom + 4);
}
