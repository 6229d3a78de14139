/** What models and automatics can do with the selected photo, with one press each. */
import { html, type TemplateResult } from 'lit-html';
import { hintText, icon, lacksAi } from '../../../shell';
import { imRemoveBg } from '../operations';
import { isPixelLayer } from '../paint/layer-pixels';
import { brushSlider } from '../paint/settings';
import { selectionBlock } from '../select/panel';
import { type PhotoAiTool, photoAiTools, type RightSection } from '../tables/panels';
import type { DesignTool } from '../tables/tools';
import type { PixelLayer } from '../types';
import { imSetTool } from '../view/header';
import { imAutoEnhance } from './enhance';
import { pressMagicEraser } from './erase';
import { imUpscale } from './upscale';

/**
 * The tool for painting over what is to go. Its press handler returns the gesture, or null when
 * there is no photo to erase from. The photo button for erasing selects this tool by its id, so
 * the two stay in step.
 */
export const magicEraser: DesignTool = {
  id: 'magic',
  order: 650,
  icon: 'fx_enhance',
  title: 'AI magic eraser (R)',
  key: 'r',
  circle: true,
  press: pressMagicEraser,
  panel: () => html`${selectionBlock()}<h3>AI magic eraser</h3>
    <p class="note">${hintText("Paint over a person, object, text or anything you don't want. When you let go, AI fills it in so it looks like it was never there.")}</p>
    ${brushSlider('size', 'Size', [4, 400])}
    <p class="note">The AI model downloads once (about 200 MB). Small spots? Use spot healing, it's instant.</p>`,
};

/** Others come between these. */
export const PHOTO_AI_TOOLS: readonly PhotoAiTool[] = [
  { id: 'bg', order: 100, label: 'Remove background', run: (photo) => imRemoveBg(photo) },
  { id: 'blur', order: 200, label: 'Blur background', run: (photo) => imRemoveBg(photo, 'blur') },
  { id: 'erase', order: 400, label: 'Magic eraser', run: () => imSetTool(magicEraser.id) },
  { id: 'enh', order: 500, label: 'Auto-enhance', run: imAutoEnhance },
  { id: 'up2', order: 600, label: 'Upscale 2×', run: (photo) => imUpscale(photo, 2) },
  { id: 'up4', order: 700, label: 'Upscale 4×', run: (photo) => imUpscale(photo, 4) },
];

/**
 * Completes a button's tooltip. Rows that don't say where they run count as local; for cloud rows
 * the text depends on whether the site offers image AI, the same test that disables the button.
 */
function whereItRuns(isCloud = false): string {
  if (!isCloud) return 'runs on this device';
  return lacksAi('image')
    ? "the AI for it isn't set up on this site"
    : 'AI on our servers, free daily allowance';
}

/**
 * Builds the buttons from the shared table, so rows added elsewhere appear as well. The first row
 * becomes the large button with an icon and the others become chips; which one leads therefore
 * depends on the table's order.
 */
function tools(photo: PixelLayer): TemplateResult {
  const [first, ...others] = photoAiTools.rows().map(
    ({ id, label, cloud, run }, i) =>
      html`<button class=${i === 0 ? 'btn' : 'chip'} data-ai=${id} @click=${() => run(photo)}
        ?disabled=${cloud && lacksAi('image')} title="${label} (${whereItRuns(cloud)})">${
          i === 0 ? icon('fx_ainr') : ''
        }${label}</button>`,
  );
  // With an empty table, first is undefined, which lit-html renders as nothing.
  return html`${first}<div class="chips">${others}</div>`;
}

export const AI_TOOLS: RightSection = {
  id: 'ai',
  order: 350,
  title: 'AI tools',
  // A missing selection may be null here, while the check takes undefined.
  when: ({ layer }) => isPixelLayer(layer ?? undefined),
  // The cast relies on the condition above: this must be drawn just for layers that passed it.
  body: ({ layer }) => tools(layer as PixelLayer),
};
