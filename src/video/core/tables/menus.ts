/** Menus that several rooms fill. */
import { type ContextMenuItem, type Row, showContextMenu, type Table, table } from '../../../shell';
import type { AnyItem, ItemKind, MediaRecord } from '../types';

/** A row of a menu that opens on something: an item, a button. */
export interface MenuRow<T> extends Row {
  /** A line stands between rows of different groups. */
  readonly group?: string;
  readonly icon: string;
  readonly label: string | ((on: T) => string);
  readonly shortcut?: string;
  /** Left out when false; a row that just can't be chosen now stays, disabled. */
  shown?(on: T): boolean;
  enabled?(on: T): boolean;
  run(on: T): void;
}

/** The rows as the context menu takes them. */
export function menuItems<T>(rows: Table<MenuRow<T>>, on: T): ContextMenuItem[] {
  const items: ContextMenuItem[] = [];
  let group: string | undefined;
  for (const row of rows.rows()) {
    if (row.shown && !row.shown(on)) continue;
    if (items.length > 0 && row.group !== group) items.push(null);
    group = row.group;
    const label = typeof row.label === 'function' ? row.label(on) : row.label;
    items.push([row.icon, label, row.shortcut ?? '', () => row.run(on), row.enabled?.(on) ?? true]);
  }
  return items;
}

/** Opens a menu right under the button that it belongs to. */
export function openMenuUnder(button: Element, items: readonly ContextMenuItem[]): void {
  const { left, bottom } = button.getBoundingClientRect();
  showContextMenu(items, left, bottom + 4);
}

/** Opens a button's menu; a single row is run at once. */
export function runMenu(rows: Table<MenuRow<HTMLElement>>, button: HTMLElement): void {
  const shown = rows.rows().filter((row) => row.shown?.(button) ?? true);
  if (shown.length === 1) shown[0].run(button);
  else openMenuUnder(button, menuItems(rows, button));
}

/** What the timeline's menu was opened on. */
export interface ItemMenuTarget {
  kind: ItemKind;
  item: AnyItem;
  media?: MediaRecord;
  /** How many items are selected, this one included. */
  n: number;
}

/** The menu of a timeline item. Groups: "edit", "sound", "look", "shot". */
export const itemMenu = table<MenuRow<ItemMenuTarget>>('itemMenu');

/** The menu under the Captions button, which each row gets. */
export const captionMenu = table<MenuRow<HTMLElement>>('captionMenu');

/** What the Text button adds: texts, shapes, stickers. */
export const textMenu = table<MenuRow<HTMLElement>>('textMenu');

/** Every way in which a project leaves the editor, under the Export button. */
export const exportMenu = table<MenuRow<HTMLElement>>('exportMenu');

/** Another place than this browser where projects lie, in the dialog of all projects. */
export interface ProjectPlace extends Row {
  readonly icon: string;
  label(): string;
  shown(): boolean;
  open(): void;
}

export const projectPlaces = table<ProjectPlace>('projectPlaces');
