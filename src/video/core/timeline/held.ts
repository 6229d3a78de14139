/** What the timeline keeps still, or shows apart from the project, while something is dragged on it. */
import type { ItemId } from '../types';
import type { Lane } from './lanes';

export const held: {
  /** The lanes as they were at the press: a new one above would move the item away from under the pointer. */
  lanes: readonly Lane[] | null;
  /** The content gets no narrower meanwhile, or it would scroll under the pointer. */
  width: number;
  /** A main-track clip on its way to another place, by so many pixels; it would go in before this time. */
  lifted: { id: ItemId; by: number; before: number } | null;
} = { lanes: null, width: 0, lifted: null };
