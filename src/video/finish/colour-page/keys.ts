/** The Colour page's shortcuts. They count while it is open, before those of the editor. */
import { toggleCompare } from './compare';
import { armPicker } from './key-tab';
import { closeColourPage, toggleBypass } from './page';
import { COLOUR_PAGE } from './state';
import { addNode, deleteNode, stepShot, switchNode } from './target';

const PRESSES: Readonly<Record<string, () => unknown>> = {
  'alt+s': () => addNode('serial'),
  'alt+p': () => addNode('parallel'),
  'alt+l': () => addNode('layer'),
  // Of the clip's own grade there is nothing to delete, and the clip itself isn't meant.
  delete: deleteNode,
  backspace: deleteNode,
  'ctrl+d': switchNode,
  'shift+d': toggleBypass,
  w: () => toggleCompare(),
  arrowdown: () => stepShot(1),
  arrowup: () => stepShot(-1),
  escape: () => (COLOUR_PAGE.pick ? armPicker(false) : closeColourPage()),
};

export function pressColourKey(key: string): void {
  PRESSES[key]?.();
}
