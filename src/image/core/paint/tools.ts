/** The painting tools, with their settings. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { hintText, isTouchScreen } from '../../../shell';
import { selectedLayers } from '../document';
import { refreshPanels } from '../operations';
import { chipRow, colorField } from '../panels/fields';
import { selectionBlock } from '../select/panel';
import { IM } from '../state';
import { type BrushField, brushFields, type DesignTool } from '../tables/tools';
import { type BrushKind, pressBrush } from './brush';
import { chooseCloneSource, pressClone } from './clone';
import { pressFill, pressGradient } from './fill-tools';
import { pressHeal } from './heal-tool';
import { pickColour } from './picker';
import { RETOUCH_KINDS } from './retouch';
import { pressRetouch } from './retouch-tool';
import { brushColour, brushSlider, checkRow, optionSlider } from './settings';

const SIZE = [1, 400] as const;
/**
 * Begins above 0, as a strength of 0 would make the retouch brush change nothing.
 */
const SHARE = [0.05, 1, 0.05] as const;

/**
 * Depends on the first selected layer only. Without a mask there the row is gone, but `maskEdit`
 * keeps its value.
 */
const onMaskRow = () =>
  selectedLayers()[0]?.mask
    ? checkRow('Paint on the layer mask (brush shows, eraser hides)', IM.opt.maskEdit, (isOn) => {
        IM.opt.maskEdit = isOn;
      })
    : nothing;

/**
 * The rows that brush and eraser have in common. Their panels take them from `brushFields`, not
 * from this list, and each body is told which of the two tools it is drawn for.
 */
export const BRUSH_FIELDS: readonly BrushField[] = [
  {
    id: 'colour',
    order: 200,
    body: (tool) =>
      tool === 'brush'
        ? brushColour('imBC', 'Brush colour')
        : html`<p class="note">Erases from the selected photo or drawing.</p>`,
  },
  {
    id: 'tip',
    order: 300,
    // Hardness may go down to 0, opacity stops at 0.05. The hint about keys is left out on touch
    // screens.
    body: () =>
      html`${brushSlider('size', 'Size', SIZE)}${brushSlider('hard', 'Hardness', [0, 1, 0.05])}${brushSlider('op', 'Opacity', SHARE)}
        ${isTouchScreen() ? nothing : html`<p class="note">[ and ] change the size.</p>`}`,
  },
  { id: 'mask', order: 400, body: () => html`${onMaskRow()}` },
];

function chooseGradient(type: 'linear' | 'radial'): void {
  IM.opt.gradType = type;
  refreshPanels();
}

/**
 * The end colour and the fading share one field, `grad2`. Picking a colour therefore ends the
 * fading, and a red end that is faded and then unfaded comes back as white, not red.
 */
function setEnd(colour: string): void {
  IM.opt.grad2 = colour;
  refreshPanels();
}

function gradientPanel(): TemplateResult {
  const { grad2, gradType } = IM.opt;
  // While fading there is no end colour to show, so the field shows white, which is also what
  // unticking the box sets.
  const isFading = grad2 === 'transparent';
  return html`<h3>Gradient</h3>
    <p class="note">Drag across the page. Fills the selection if there is one.</p>
    ${brushColour('imG1', 'Start colour', 'From')}
    ${colorField('imG2', isFading ? '#ffffff' : grad2, 'End colour', setEnd, 'To')}
    ${checkRow('Fade to transparent', isFading, (isOn) => setEnd(isOn ? 'transparent' : '#ffffff'))}
    ${chipRow(
      [
        ['linear', 'Straight'],
        ['radial', 'Round'],
      ],
      gradType === 'radial' ? 'radial' : 'linear',
      chooseGradient,
    )}${selectionBlock()}`;
}

/**
 * A function, like the other panels, so that each drawing reads the settings as they are then. The
 * colour is the brush's own.
 */
const fillPanel = () => html`<h3>Fill</h3>
  <p class="note">${hintText('Click an area to fill it with colour. Inside a selection, fills the selection.')}</p>
  ${brushColour('imFC', 'Fill colour')}${optionSlider('tol', 'Tolerance', [0, 100])}
  ${checkRow('Only connected areas', IM.opt.contig, (isOn) => {
    IM.opt.contig = isOn;
  })}${selectionBlock()}`;

/**
 * Picking a source needs the Alt key, so touch screens get a button for it instead.
 */
const clonePanel = () => html`${selectionBlock()}<h3>Clone stamp</h3>
  ${
    isTouchScreen()
      ? html`<p class="note">Choose where to copy from, then paint over what you want to cover.</p>
          <button class="btn" @click=${chooseCloneSource}>Choose the source</button>`
      : html`<p class="note">Alt-click (Option-click) to pick where to copy from, then paint over what you want to cover.</p>`
  }
  ${brushSlider('size', 'Size', [2, 400])}${brushSlider('op', 'Opacity', SHARE)}
  ${checkRow('Aligned', IM.opt.aligned, (isOn) => {
    IM.opt.aligned = isOn;
  })}`;

const healPanel = () => html`${selectionBlock()}<h3>Spot healing</h3>
  <p class="note">Paint over spots, blemishes, dust or small objects. When you let go, they're filled in from the area around them.</p>
  ${brushSlider('size', 'Size', [2, 300])}
  <p class="note">For bigger things, use AI magic eraser.</p>`;

/**
 * The strength goes to `IM.opt`, where `pressRetouch` reads it, and not to the `strength` in
 * `IM.brush`. The size is the one all brushes share: 2, the smallest here, is a radius of 1 page
 * pixel.
 */
const retouchPanel = () => html`${selectionBlock()}<h3>Retouch brush</h3>
  ${chipRow(RETOUCH_KINDS, IM.opt.retouch, (kind) => {
    IM.opt.retouch = kind;
    refreshPanels();
  })}
  ${brushSlider('size', 'Size', [2, 400])}${optionSlider('strength', 'Strength', SHARE)}`;

/**
 * What brush and eraser have in common; the entries below spread it and add their own id, icon and
 * key.
 */
const brush = (kind: BrushKind, title: string): Pick<DesignTool, 'circle' | 'press' | 'panel'> => ({
  circle: true,
  // Asks for the rows at every drawing, so rows added later show up too.
  panel: () => html`<h3>${title}</h3>${brushFields.rows().map(({ body }) => body(kind))}`,
  press: (at) => pressBrush(kind, at),
});

/**
 * Each tool has either `circle` or a `cursor`, and a key that no other tool here uses. `press`
 * answers a gesture that follows the pointer, or null when there is nothing to follow: the colour
 * picker does its work at once and switches to the move tool, and it is the only one without a
 * panel.
 */
export const PAINT_TOOLS: readonly DesignTool[] = [
  {
    ...brush('brush', 'Brush'),
    id: 'brush',
    order: 400,
    line: true,
    icon: 'brush',
    title: 'Brush (B)',
    key: 'b',
  },
  {
    ...brush('erase', 'Eraser'),
    id: 'erase',
    order: 500,
    icon: 'eraser',
    title: 'Eraser (E)',
    key: 'e',
  },
  {
    id: 'fill',
    order: 530,
    icon: 'bucket',
    title: 'Fill (F)',
    key: 'f',
    cursor: 'crosshair',
    press: pressFill,
    panel: fillPanel,
  },
  {
    id: 'gradient',
    order: 560,
    icon: 'gradient',
    title: 'Gradient (G)',
    key: 'g',
    cursor: 'crosshair',
    press: pressGradient,
    panel: gradientPanel,
  },
  {
    id: 'pick',
    order: 600,
    icon: 'drop',
    title: 'Colour picker (I)',
    key: 'i',
    cursor: 'crosshair',
    press: pickColour,
  },
  {
    id: 'clone',
    order: 620,
    icon: 'stamp',
    title: 'Clone stamp (S)',
    key: 's',
    circle: true,
    press: pressClone,
    panel: clonePanel,
  },
  {
    id: 'heal',
    order: 640,
    icon: 'bandage',
    title: 'Spot healing (J)',
    key: 'j',
    circle: true,
    press: pressHeal,
    panel: healPanel,
  },
  {
    id: 'retouch',
    order: 660,
    icon: 'retouch',
    title: 'Retouch: blur, sharpen, lighten, darken (O)',
    name: 'Retouch',
    key: 'o',
    circle: true,
    press: pressRetouch,
    panel: retouchPanel,
  },
];
