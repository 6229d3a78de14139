/** The sizes on the start screen by what they are for. */
import { html, render } from 'lit-html';
import { byId, queryAll } from '../../../shell';
import { DESIGN_SIZES, IM, type SizeGroup, updateScrollButtons } from '../../core';

const SIZE_CATEGORIES: readonly (SizeGroup | 'All')[] = ['All', 'Social', 'Print', 'Work', 'Brand', 'Other'];

export function renderSizeCategories(): void {
  const chosen = IM.szCat ?? 'All';
  const choose = (category: string) => {
    // Kept in `IM`, not here, so the choice is still there when the start screen is drawn again.
    IM.szCat = category;
    renderSizeCategories();
    // Fewer cards may be left, so the row goes back to its start.
    byId('imSizes').scrollLeft = 0;
    updateScrollButtons();
  };
  const chips = SIZE_CATEGORIES.map(
    (category) =>
      html`<button class="chip ${category === chosen ? 'on' : ''}" data-szc=${category} aria-pressed=${category === chosen}
        @click=${() => choose(category)}>${category}</button>`,
  );
  render(chips, byId('imSzCat'));
  for (const card of queryAll('#imSizes [data-sz]')) {
    // `data-sz` is a place in `DESIGN_SIZES`. A card without a match there has no group and shows
    // only under 'All'.
    const group = DESIGN_SIZES[Number(card.dataset['sz'])]?.[3];
    card.hidden = chosen !== 'All' && group !== chosen;
  }
}
