/** Words are selected as any text on a page is: by dragging, by two clicks, by holding a finger on them. */
import { query, queryAll } from '../../../../shell';

const wordElements = () => queryAll('#vTrText .tw');

export function wordIndex(element: Element | null): number | null {
  const index = (element?.closest('#vTrText .tw') as HTMLElement | null)?.dataset['k'];
  return index === undefined ? null : Number(index);
}

/** By their places in the transcript. */
export function selectedWordIndices(): number[] {
  const selection = getSelection();
  const text = query('#vTrText');
  if (!text?.checkVisibility() || !selection || selection.isCollapsed || selection.rangeCount === 0) return [];
  const range = selection.getRangeAt(0);
  if (!range.intersectsNode(text)) return [];
  const words = wordElements().filter((word) => range.intersectsNode(word));
  // A selection that only comes up to a word leaves it out.
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const isAtEnd = startContainer instanceof Text && startOffset === startContainer.length;
  if (isAtEnd && words[0]?.contains(startContainer)) words.shift();
  if (endOffset === 0 && words.at(-1)?.contains(endContainer)) words.pop();
  return words.map((word) => Number(word.dataset['k']));
}

/** Selects from one word to another, in either order. */
export function selectWords(from: number, to: number): void {
  const words = wordElements();
  const [first, last] = [words[Math.min(from, to)], words[Math.max(from, to)]];
  if (!first || !last) return;
  getSelection()?.setBaseAndExtent(first, 0, last, last.childNodes.length);
}
