/** A film, picture or sound of the library that can be seen or heard, and taken. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { formatTime, icon } from '../../shell';

export interface Card {
  id: string;
  name: string;
  about: string;
  dur: number;
  thumb: string | null;
  /** Plays in the small picture. */
  preview: string;
  own: TemplateResult;
  /** For sounds. */
  hear?: () => void;
  add(): void;
}

export interface CardState {
  /** Its film plays in the small picture. */
  isPlaying: boolean;
  isHeard: boolean;
  /** Something is being added: nothing else can be meanwhile. */
  isAdding: boolean;
  play(on: boolean): void;
}

export function libraryCard(card: Card, { isPlaying, isHeard, isAdding, play }: CardState): TemplateResult {
  const { id, name, about, dur, thumb, preview, own, hear, add } = card;
  const isOn = isPlaying || isHeard;
  // A finger has nothing to point with: there, and by keyboard, a press does it.
  const point = (on: boolean) => (event: PointerEvent) => {
    if (preview && event.pointerType === 'mouse') play(on);
  };
  const press = (event: MouseEvent) => {
    const byMouse = event instanceof PointerEvent && event.pointerType === 'mouse';
    if (hear) hear();
    else if (!byMouse) play(!isPlaying);
  };
  const still = thumb
    ? html`<img src=${thumb} alt="" loading="lazy">`
    : preview
      ? html`<video src=${preview} preload="metadata" .muted=${true}></video>`
      : icon('music');
  const inside = html`${
    isPlaying ? html`<video src=${preview} autoplay loop playsinline .muted=${true}></video>` : still
  }${dur > 0 ? html`<span class="badge">${formatTime(dur, 0)}</span>` : nothing}`;
  return html`<div class="lbcard ${isOn ? 'playing' : ''}" data-id=${id} @pointerenter=${point(true)} @pointerleave=${point(false)}>
    ${
      preview || hear
        ? html`<button class="thumb" aria-label="${isOn ? 'Stop' : 'Play'} ${name}" @click=${press}>${inside}</button>`
        : html`<div class="thumb">${inside}</div>`
    }
    <b title=${name}>${name}</b><small>${about}</small>
    <div class="lbdo"><button class="btn lbadd" aria-label="Add ${name}" ?disabled=${isAdding}
      @click=${add}>Add</button>${own}</div>
  </div>`;
}
