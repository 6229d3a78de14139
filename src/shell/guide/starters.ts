/** What an empty editor suggests to begin with: up to six choices and a sample, under the editor's own way in. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { uxRunTool } from '../find/run-tool';
import { icon } from '../icons';
import { go } from '../router';
import { canOpenSample, SAMPLES } from '../start/samples';
import { toolRunners } from '../tool-runners';
import { partsAt } from '../view-parts';
import { isBuilt, type View, views } from '../views';
import type { Starter } from './view-help';

/** From how many choices on they need to be close together. */
const MANY = 4;

/** What pressing it does; none as long as what it leads to isn't there. */
function wayOf({ to }: Starter): (() => void) | null {
  if ('tool' in to) return toolRunners.find(to.tool) ? () => uxRunTool(to.tool) : null;
  if ('view' in to) return isBuilt(to.view) ? () => go(to.view) : null;
  const { button } = to;
  return document.getElementById(button) && (() => document.getElementById(button)?.click());
}

function sampleButton({ id, sample }: View, look: string, start?: TemplateResult): TemplateResult | null {
  if (!sample || !canOpenSample(id)) return null;
  const { title, open } = SAMPLES[id];
  return html`<button class="btn ${look}" title=${title ?? nothing} @click=${() => void open()}>${start}${sample.label}</button>`;
}

export function addEmptyStarters(): void {
  for (const view of views.rows()) {
    if (!view.starters) continue;
    const { within, heading, choices, close } = view.starters;
    const empty = document.getElementById(within);
    const offered = choices.flatMap((choice) => {
      const run = wayOf(choice);
      return run ? [{ ...choice, run }] : [];
    });
    const sample = sampleButton(view, 'ghost sample', icon('play'));
    if (!empty || empty.querySelector('.uxstart') || (offered.length === 0 && !sample)) continue;
    const block = document.createElement('div');
    block.className = 'uxstart';
    empty.classList.toggle('started', close === true && offered.length >= MANY);
    render(
      html`${
        offered.length > 0
          ? html`<h3>${heading}</h3><div class="starters">${offered.map(
              (one) =>
                html`<button title=${one.text} @click=${one.run}>${icon(one.icon)}<b>${one.title}</b><small>${one.text}</small></button>`,
            )}</div>`
          : nothing
      }
      <div class="more">${sample}${partsAt(view.id, 'sample')}</div>`,
      block,
    );
    empty.append(block);
  }
}

/** Editors with a start screen of their own have the sample beside its way in. */
export function addSampleButtons(): void {
  for (const view of views.rows()) {
    const beside = view.sample?.beside && document.getElementById(view.sample.beside);
    const button = beside && sampleButton(view, 'lg');
    if (!button || beside.nextElementSibling?.classList.contains('uxsample')) continue;
    const place = document.createElement('span');
    place.className = 'uxsample';
    render(button, place);
    beside.after(place);
  }
}
