/** One template as a card: its picture with its first words, and what can be done with it. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { icon, languageOfCapitals } from '../../shell';
import { aspectParts } from '../../video/core';
import { paintedScene } from '../painted-scenes';
import { textLook } from '../text-look';
import type { CardPreviews } from './card-preview';
import { kindOf } from './kinds';
import { tplLength } from './links';
import type { TemplatePreview, VideoTemplate } from './record';

export interface CardActions {
  /**
   * One object serves all cards of a dialog, so playing one picture stops the one that played
   * before.
   */
  readonly previews: CardPreviews;
  /** The card that was pressed: its buttons show. */
  readonly pressed: string | null;
  press(template: VideoTemplate): void;
  useOwn(template: VideoTemplate): void;
  /**
   * Only cards of the catalogue offer this, while `copyLink` and `remove` are only on the user's
   * own cards.
   */
  useStock(template: VideoTemplate): void;
  copyLink(template: VideoTemplate): void;
  remove(template: VideoTemplate): void;
}

/** In hundredths of the picture's shorter side. */
const LARGEST = 15;
/** So many letters of the usual width have room at 1. */
const ALL_LETTERS = 106;
/**
 * Fonts whose letters take about 0.7 of the usual width; their titles may also grow to 1.3 times
 * the largest size.
 */
const NARROW = /Bebas|Oswald|Anton|Teko|Vibes/;
const WIDE_CAPITALS = 1.16;

/** Long words get smaller letters. */
function titleSize({ title, font, upper, style }: TemplatePreview): number {
  // A title wraps between words, so only its longest word decides the size.
  const longest = Math.max(...title.split(/\s+/).map((word) => word.length));
  const isNarrow = NARROW.test(font);
  // A narrow font wins over capitals, and a box costs one more letter for its edges. Ten letters
  // count as 10 in a usual font, 11.6 in capitals, 7 in a narrow font and 11 in a box.
  const letters = longest * (isNarrow ? 0.7 : upper ? WIDE_CAPITALS : 1) + (style === 'box' ? 1 : 0);
  // Ten usual letters get 106 / 10 = 10.6, six would get 17.7 and are held at 15. In a narrow font
  // ten letters get 106 / 7 = 15.1, below that font's limit of 19.5.
  return Math.min(isNarrow ? 1.3 * LARGEST : LARGEST, ALL_LETTERS / letters);
}

/** Until a picture is found, each template has a painted scene in a colour of its own. */
function hueOf({ id, q = '' }: VideoTemplate): number {
  // The same words give the same hue at every drawing, from 0 to 359; without words the id
  // decides. For "ab" the sum goes from 7 to 314 (7 * 31 + 97), then to 112.
  return [...(q || id)].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 360, 7);
}

/**
 * The user's own templates show their name in the look of their first text, even if they have a
 * `prev`. So do others without one; a template with no texts falls back to white Montserrat with a
 * shadow.
 */
function previewOf(template: VideoTemplate, mine: boolean): TemplatePreview {
  const [first] = template.texts;
  const { font = 'g:Montserrat', weight = 700, style = 'shadow', color = '#ffffff' } = first ?? {};
  const own = { font, weight, style, color, ...(first?.boxColor && { boxColor: first.boxColor }) };
  return mine || !template.prev ? { ...own, title: template.name } : template.prev;
}

/**
 * The badge of a template's kind goes before "Trending"; an empty string means that no badge is
 * drawn.
 */
function badgeOf(template: VideoTemplate): string {
  return kindOf(template)?.badge ?? (template.cat === 'Trending' ? template.cat : '');
}

/**
 * The target may be the icon inside a button, so its ancestors are searched too.
 */
const isButton = ({ target }: Event) => target instanceof Element && target.closest('button') !== null;

export function tplCard(template: VideoTemplate, mine: boolean, actions: CardActions): TemplateResult {
  const { aspect = '16:9', name, prevList = [] } = template;
  const [width, height] = aspectParts(aspect);
  const look = previewOf(template, mine);
  const badge = badgeOf(template);
  const { previews } = actions;
  // `currentTarget` is the card whatever was hit inside it. The element found must be the one
  // given to `watch`, because the previews are kept by element.
  const picture = (event: Event) => (event.currentTarget as Element).querySelector('.vtp')!;
  const enter = (event: PointerEvent) => {
    // A finger has no hovering, so touch starts the picture through `press` instead.
    if (event.pointerType === 'mouse') previews.play(picture(event));
  };
  const leave = (event: PointerEvent) => {
    if (event.pointerType === 'mouse') previews.pause(picture(event));
  };
  const press = (event: Event) => {
    // Clicks on the card's buttons bubble up to here too; they have handlers of their own and
    // mustn't also press the card.
    if (isButton(event)) return;
    actions.press(template);
    previews.play(picture(event));
  };
  const about = mine ? 'Yours' : (template.style ?? '');
  const hue = hueOf(template);
  // Gives labels like "My clips: Summer, Bold", which tell cards of the same name apart by their
  // style. On own cards the name stands alone.
  const call = (what: string) => `${what}: ${name}${about && !mine ? `, ${about}` : ''}`;
  // The `ref` callback is a new function at each drawing, so lit-html calls it again every time,
  // also with undefined; hence the check. `watch` returns early while the element still shows the
  // same template.
  return html`<div class="vtc ${actions.pressed === template.id ? 'on' : ''}" data-tpl=${template.id}
      style="--a:${(width / height).toFixed(4)};--hue:${hue};--scene:url(${paintedScene(hue)})" @pointerenter=${enter} @pointerleave=${leave} @click=${press}>
    <div class="vtp" ${ref((element) => element && previews.watch(element, template))}>
      <img alt="" hidden>
      ${prevList.length > 0 ? html`<ol>${prevList.map((line) => html`<li>${line}</li>`)}</ol>` : nothing}
      ${
        look.title
          ? html`<p class=${prevList.length > 0 ? 'low' : ''} style="font-size:${titleSize(look).toFixed(2)}cqmin"><span lang=${languageOfCapitals(look.title)} style=${textLook(look)}>${look.title}</span></p>`
          : nothing
      }
      ${badge ? html`<span class="badge ${badge === 'Trending' ? '' : 'call'}">${badge}</span>` : nothing}
      <span class="badge size">${aspect} · ${tplLength(template)}</span>
      ${
        mine
          ? html`<div class="own">
          <button class="btn icon" title="Copy share link" aria-label=${call('Copy share link')} @click=${() => actions.copyLink(template)}>${icon('link')}</button>
          <button class="btn icon" title="Delete" aria-label=${call('Delete')} @click=${() => actions.remove(template)}>${icon('del')}</button></div>`
          : nothing
      }
      <div class="vta">
        ${
          mine
            ? nothing
            : html`<button class="btn" title="Make it now with free stock clips" aria-label=${call('Stock clips')} @click=${() => actions.useStock(template)}>Stock clips</button>`
        }
        <button class="btn primary" aria-label=${call('My clips')} @click=${() => actions.useOwn(template)}>My clips</button>
      </div>
    </div>
    <b title=${name}>${name}</b><small>${about}</small></div>`;
}
