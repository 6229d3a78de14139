/** All templates with their pictures, in the editor's tab and on the start screen. */
import { html, render } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { oneByOne, tileKeys, yieldToEventLoop } from '../../../shell';
import {
  type DesignTemplate,
  imUseTemplate,
  type LeftSection,
  loadTemplates,
  renderTemplatesPanel,
  type StartSection,
  tplThumb,
} from '../../core';

/** In pixels of the canvas, about twice as many as it takes on the page: many more would make small letters ragged. */
const LONGEST_SIDE = { tab: 240, home: 440 };

/** A page has no room for all of them. */
const MOST_SHOWN = 54;

const inTurn = oneByOne();

/** One after the other, so that the page goes on meanwhile. */
function drawInTurn(canvas: HTMLCanvasElement, template: DesignTemplate): void {
  void inTurn(async () => {
    await yieldToEventLoop();
    tplThumb(canvas, template);
  });
}

/** One for each template, so that it is drawn once and not at each refresh. */
const drawers = new WeakMap<DesignTemplate, (canvas?: Element) => void>();

function drawerOf(template: DesignTemplate): (canvas?: Element) => void {
  const known =
    drawers.get(template) ?? ((canvas) => canvas && drawInTurn(canvas as HTMLCanvasElement, template));
  drawers.set(template, known);
  return known;
}

function take({ target }: Event): void {
  const index = (target as Element).closest<HTMLElement>('[data-tpl]')?.dataset['tpl'];
  if (index !== undefined) void imUseTemplate(Number(index));
}

export async function drawGrid(into: HTMLElement, { home = false } = {}): Promise<void> {
  const templates = await loadTemplates();
  const side = home ? LONGEST_SIDE.home : LONGEST_SIDE.tab;
  render(
    html`<div class="imtpls" @click=${take} @keydown=${tileKeys}>${templates
      .slice(0, MOST_SHOWN)
      .map((template, i) => {
        const [name, size, w, h] = template;
        const factor = side / Math.max(w, h);
        return html`<button data-tpl=${i} title="${name} · ${size}">
        <canvas width=${Math.round(w * factor)} height=${Math.round(h * factor)} ${ref(drawerOf(template))}></canvas>
        <span>${name}</span></button>`;
      })}</div>`,
    into,
  );
}

const fillTab = (into?: Element) => into && renderTemplatesPanel(into as HTMLElement);
const fillHome = (into?: Element) => into && renderTemplatesPanel(into as HTMLElement, { home: true });

export const TEMPLATES: LeftSection = {
  id: 'templates',
  tab: 'templates',
  order: 100,
  body: () => html`<div ${ref(fillTab)}></div>`,
};

export const START_TEMPLATES: StartSection = {
  id: 'templates',
  order: 400,
  body: () =>
    html`<section id="imSecTpl"><h3>Templates</h3><div id="imTplHome" ${ref(fillHome)}></div></section>`,
};
