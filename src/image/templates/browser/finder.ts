/** A place to look for templates: words, categories, cards, and more of them. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { byId, gently, icon } from '../../../shell';
import { IM, imDesignDialog } from '../../core';
import type { Catalogue } from '../catalogue';
import { formatCount } from '../catalogue/format-count';
import { bringCatalogue, chosenCategory, TPL_CATEGORIES } from './choice';
import { type GridLook, TemplateGrid } from './grid';
import { nothingElseToDo } from './photos-first';
import { beginVisit } from './thumb';

export interface FinderLook extends GridLook {
  readonly ids: Readonly<Record<'form' | 'field' | 'chips' | 'note' | 'grid' | 'more', string>>;
  readonly title: string;
  hint(count: string): string;
  /** Where the number of cards is kept that somebody wants to see; how many come first, and with "Show more". */
  readonly limit: 'tplLim' | 'tplPanelLim';
  first(): number;
  more(): number;
  readonly moreLabel: string;
  /**
   * On a whole screen, words are looked for in all categories, which tell how many templates they have, and another
   * category begins with its first page. An AI offers its help.
   */
  readonly isWhole: boolean;
}

/** Until the typing pauses. */
const PAUSE_MS = 180;

export class TemplateFinder {
  private readonly grid: TemplateGrid;
  private place: HTMLElement | undefined;
  private catalogue: Catalogue | null = null;
  private isMissing = false;
  private isComing = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private shown = '';

  constructor(private readonly look: FinderLook) {
    this.grid = new TemplateGrid(look);
  }

  private get limit(): number {
    return IM[this.look.limit] ?? this.look.first();
  }

  /** Asked for whenever its surroundings are drawn: it changes only when something else is looked for. */
  show(place: HTMLElement): void {
    if (place !== this.place || this.look.isWhole) beginVisit();
    const isOther = place !== this.place || this.state() !== this.shown;
    this.place = place;
    if (isOther) this.draw();
    if (!this.catalogue) void this.bring();
  }

  private state(): string {
    return JSON.stringify([IM.tplQ, IM.tplCat, this.limit, this.isMissing, this.catalogue !== null]);
  }

  private readonly bring = async () => {
    if (this.isComing) return;
    this.isComing = true;
    await nothingElseToDo();
    // Behind the editor nobody looks for a template.
    if (!byId(this.look.scrolls).closest('[hidden]')) {
      this.catalogue = await bringCatalogue().catch(() => null);
      this.isMissing = !this.catalogue;
      this.draw();
    }
    this.isComing = false;
  };

  /**
   * Begins at the first results, also for those who have scrolled far down. Whoever types has them in sight, with no
   * more than the field above them: on phones, the keyboard takes half of the window.
   */
  private searchAnew(hasTyped = true): void {
    clearTimeout(this.timer);
    this.draw();
    const scrolling = byId(this.look.scrolls);
    const below = this.place!.getBoundingClientRect().top - scrolling.getBoundingClientRect().top;
    if (below < 0 || (hasTyped && this.look.isWhole && IM.tplQ?.trim()))
      scrolling.scrollBy({ top: below, behavior: gently() });
  }

  private readonly typed = ({ target }: Event) => {
    IM.tplQ = (target as HTMLInputElement).value;
    if (this.look.isWhole && IM.tplQ.trim()) IM.tplCat = 'All';
    delete IM[this.look.limit];
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.searchAnew(), PAUSE_MS);
  };

  private readonly submitted = (event: Event) => {
    event.preventDefault();
    this.searchAnew();
  };

  private choose(category: string): void {
    IM.tplCat = category;
    if (this.look.isWhole) delete IM.tplLim;
    this.searchAnew(false);
  }

  private readonly showMore = () => {
    const before = this.limit;
    IM[this.look.limit] = before + this.look.more();
    this.draw(before);
  };

  private head(): TemplateResult {
    const { ids, title, hint, isWhole } = this.look;
    const count = (category: string) => this.catalogue && formatCount(this.catalogue.templateCount(category));
    const total = count('All');
    const chips = TPL_CATEGORIES.map((category) => {
      const isChosen = category === chosenCategory();
      return html`<button class="chip ${isChosen ? 'on' : ''}" data-tcat=${category} aria-pressed=${isChosen}
        @click=${() => this.choose(category)}>${category}${isWhole && total ? html` <small>${count(category)}</small>` : nothing}</button>`;
    });
    return html`<header>${title ? html`<h3>${title}</h3>` : nothing}
      <form id=${ids.form} class="imtplfind" role="search" @submit=${this.submitted}>${icon('search')}
        <input type="search" id=${ids.field} aria-label="Search templates" placeholder=${hint(total ?? '')} autocomplete="off"
          .value=${live(IM.tplQ ?? '')} @input=${this.typed}></form>
      <div class="chips" id=${ids.chips} role="group" aria-label="Kinds of templates">${chips}</div></header>`;
  }

  private askAi(label: string): TemplateResult {
    return html`<button class="lnk" id="imTplAiQ" @click=${() => imDesignDialog(IM.tplQ?.trim())}>${label}</button>`;
  }

  private results({ imTplList26 }: Catalogue, before: number): TemplateResult {
    const { ids, isWhole, moreLabel } = this.look;
    const query = IM.tplQ ?? '';
    const { list, total, note } = imTplList26(query, chosenCategory(), this.limit);
    const none = isWhole
      ? html`No templates match “${query}”. Try another word, or ${this.askAi('let AI design it')}.`
      : 'No templates match. Try another word.';
    const more = total - list.length;
    return html`<p id=${ids.note} class="muted ${note ? '' : 'imnone'}" role="status">${note}${
      note && isWhole ? html` Or ${this.askAi('let AI design it')}.` : nothing
    }</p>
      ${list.length > 0 ? this.grid.cards(ids.grid, list, before) : html`<p id=${ids.grid} class="muted">${none}</p>`}
      ${
        more > 0
          ? html`<div class="imtplmore"><button class="btn" id=${ids.more} @click=${this.showMore}>${moreLabel}
            <small>${formatCount(more)} more</small></button></div>`
          : nothing
      }`;
  }

  private missing(): TemplateResult {
    return html`<p class="muted">Templates can’t be loaded right now. <button class="lnk" @click=${this.bring}>Try again</button></p>`;
  }

  /** `before` cards were there before more were asked for. */
  private draw(before = 0): void {
    if (!this.place) return;
    this.shown = this.state();
    const { catalogue, isMissing, look } = this;
    render(
      html`${this.head()}${
        catalogue
          ? this.results(catalogue, before)
          : html`<div id=${look.ids.grid}>${isMissing ? this.missing() : nothing}</div>`
      }`,
      this.place,
    );
    this.grid.settle(before);
  }
}
