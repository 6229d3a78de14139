/** Particles as a layer of the timeline, with their settings. */
import { html, type TemplateResult } from 'lit-html';
import * as v from 'valibot';
import { fmtPercent, showToast } from '../../../shell';
import {
  addLayerOverAll,
  editClip,
  fadeFactor,
  type Inspected,
  inspectorPanels,
  inspectorSections,
  itemFields,
  itemLabels,
  layerPainters,
  likeDefaults,
  type OverlayClip,
  selectField,
  sliderField,
  xfAt,
} from '../../core';
import { defaultParticles, drawParticles, PARTICLE_KINDS } from './particles';

/**
 * Given to addLayerOverAll as the length, in seconds.
 */
const LONGEST = 6;

const usual = defaultParticles();
/**
 * A value that isn't a number from 0 to 1 becomes the standard instead of making the whole item
 * invalid, so an amount of 7 turns into the usual one. One that is absent stays absent and is
 * filled in when read.
 */
const part = (standard: number) =>
  v.optional(v.fallback(v.pipe(v.number(), v.minValue(0), v.maxValue(1)), standard));
/**
 * The three limited fields must come after the spread, or the looser ones made from the defaults
 * would win.
 */
const settingsSchema = v.object({
  ...likeDefaults(usual),
  // What is drawn grows with them.
  amount: part(usual.amount),
  size: part(usual.size),
  speed: part(usual.speed),
});

/**
 * Looks at own keys only, so a type such as "constructor" from a stored project gets the general
 * name and not something inherited.
 */
const labelOf = (type = '') =>
  Object.hasOwn(PARTICLE_KINDS, type) ? PARTICLE_KINDS[type]!.label : 'Particles';

export function addParticles(type: string): void {
  addLayerOverAll(LONGEST, { pfx: defaultParticles(type) });
  showToast(`${labelOf(type)} added. Drag its ends on the timeline to set how long it runs.`);
}

function chooseColour(event: Event): void {
  const { checked } = event.target as HTMLInputElement;
  // Runs as an edit of the clip and sets a new object: defaults first, then what the layer has,
  // then the colour. An empty colour means that no single one is chosen; ticking the box begins
  // with white.
  editClip((clip) => {
    const layer = clip as OverlayClip;
    layer.pfx = { ...defaultParticles(), ...layer.pfx, color: checked ? '#ffffff' : '' };
  });
}

function settings({ item }: Inspected): TemplateResult {
  // Stored settings may lack fields, and the controls need a value for each, so the defaults lie
  // beneath.
  const pfx = { ...defaultParticles(), ...(item as OverlayClip).pfx };
  // Binds to the path of one field within pfx and shows its value, which runs from 0 to 1, as a
  // percentage.
  const slider = (key: 'amount' | 'size' | 'speed', label: string) =>
    sliderField(`pfx.${key}`, label, 0, 1, 0.01, pfx[key], fmtPercent(pfx[key]));
  const kinds = Object.entries(PARTICLE_KINDS).map(([key, { label }]) => [key, label] as const);
  return html`${selectField('pfx.type', 'Effect', kinds, pfx.type)}
    ${slider('amount', 'Amount')}${slider('size', 'Size')}${slider('speed', 'Speed')}
    <label class="check"><input type="checkbox" id="pfxCol" .checked=${pfx.color !== ''} @change=${chooseColour}>One colour</label>
    ${pfx.color ? html`<input type="color" data-p="pfx.color" aria-label="Colour" .value=${pfx.color}>` : ''}`;
}

export function installParticles(): void {
  itemFields.add({ id: 'pfx', schema: settingsSchema });
  layerPainters.add({
    id: 'particles',
    order: 800,
    // Both are needed: other layers of this sort have no pfx, and must be left to their own
    // painters.
    suits: (clip) => Boolean(clip.adj && clip.pfx),
    paint(surface, width, height, clip, local) {
      // The two multiply, so a layer at half opacity that is halfway through its fade is drawn at
      // a quarter.
      const opacity = xfAt(clip, local).opacity * fadeFactor(clip, local);
      drawParticles(surface, width, height, clip.pfx ?? {}, local, opacity);
      return true;
    },
  });
  inspectorPanels.add({
    id: 'particles',
    order: 390,
    // Without a selection ref may be missing, and pfx is only looked for on overlays.
    suits: ({ ref, item }) => ref?.kind === 'ovl' && Boolean((item as OverlayClip).pfx),
    head: () => ({ title: 'Particles' }),
  });
  inspectorSections.add({
    id: 'particles',
    order: 100,
    panels: ['particles'],
    title: 'Particles',
    open: 'always',
    body: settings,
  });
  itemLabels.add({
    id: 'particles',
    label(kind, item) {
      const { pfx } = item as OverlayClip;
      // Null for everything else, so other items keep their own labels. A kind that isn't known
      // reads as "Particles".
      return kind === 'ovl' && pfx ? { text: `✨ ${labelOf(pfx.type)}`, cls: 'vpfx' } : null;
    },
  });
}
