/** What models and automatics can do with the selected photo, with one press each. */
import { html, type TemplateResult } from 'lit-html';
import { hintText, icon } from '../../../shell';
import { imRemoveBg } from '../operations';
import { isPixelLayer } from '../paint/layer-pixels';
import { brushSlider } from '../paint/settings';
import type { RightSection } from '../tables/panels';
import type { DesignTool } from '../tables/tools';
import type { PixelLayer } from '../types';
import { imSetTool } from '../view/header';
import { imAutoEnhance } from './enhance';
import { pressMagicEraser } from './erase';
import { imUpscale } from './upscale';

export const magicEraser: DesignTool = {
  id: 'magic',
  order: 650,
  icon: 'fx_enhance',
  title: 'AI magic eraser (R)',
  key: 'r',
  circle: true,
  press: pressMagicEraser,
  panel: () => html`<h3>AI magic eraser</h3>
    <p class="note">${hintText("Paint over a person, object, text or anything you don't want. When you let go, AI fills it in so it looks like it was never there.")}</p>
    ${brushSlider('size', 'Size', [4, 400])}
    <p class="note">The AI model downloads once (about 200 MB). Small spots? Use spot healing, it's instant.</p>`,
};

const TOOLS: readonly (readonly [id: string, label: string, run: (photo: PixelLayer) => unknown])[] = [
  ['bg', 'Remove background', (photo) => imRemoveBg(photo)],
  ['blur', 'Blur background', (photo) => imRemoveBg(photo, 'blur')],
  ['enh', 'Auto-enhance', imAutoEnhance],
  ['up2', 'Upscale 2×', (photo) => imUpscale(photo, 2)],
  ['up4', 'Upscale 4×', (photo) => imUpscale(photo, 4)],
  ['erase', 'Magic eraser', () => imSetTool(magicEraser.id)],
];

function tools(photo: PixelLayer): TemplateResult {
  const [first, ...others] = TOOLS.map(
    ([id, label, run], i) =>
      html`<button class=${i === 0 ? 'btn' : 'chip'} data-ai=${id} @click=${() => run(photo)}>${
        i === 0 ? icon('fx_ainr') : ''
      }${label}</button>`,
  );
  return html`${first}<div class="chips">${others}</div>`;
}

export const AI_TOOLS: RightSection = {
  id: 'ai',
  order: 350,
  title: 'AI tools',
  when: ({ layer }) => isPixelLayer(layer ?? undefined),
  body: ({ layer }) => tools(layer as PixelLayer),
};
