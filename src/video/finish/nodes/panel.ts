/** The inspector's section for colour nodes: a tab for each, and what the chosen one does. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { icon, optionsHtml } from '../../../shell';
import {
  checkField,
  editClip,
  fmtDegrees,
  fmtPercent,
  fmtSigned,
  type GradeNode,
  getPath,
  type Inspected,
  inspectedClip,
  redrawSoon,
  renderInspector,
  selectField,
  sliderField,
  type TimelineClip,
  VX,
} from '../../core';
import { gradeClips } from './all-clips';
import {
  heldWindow,
  insertNode,
  moveNode,
  removeNode,
  selectedNodeIndex,
  selectNode,
  setWindow,
  showMatte,
} from './edits';
import { trackNodeWindow } from './index';
import { defaultNodeName, NODE_WINDOW_SHAPES, newGradeNode, type WholeNode, wholeNode } from './model';
import { placeNodeWindow, positionSlider } from './place-window';

const MODES = [
  ['serial', 'Serial'],
  ['parallel', 'Parallel'],
  ['layer', 'Layer'],
] as const;
/**
 * Serial has no entry, so its tabs carry no sign.
 */
const MODE_SIGNS: Readonly<Record<string, string>> = { parallel: '∥ ', layer: '⧉ ' };
const MODES_EXPLAINED =
  'Serial: works on the result of the node before. Parallel: works on the same picture as the node before and the two are mixed. Layer: works on the same picture and covers the node before where its window or key is.';

/**
 * The clip's own grade counts as node 1, so a list of two gives "Colour nodes (3)".
 */
export function nodeTitle({ item }: Inspected): string {
  const { nodes } = item as TimelineClip;
  return nodes?.length ? `Colour nodes (${nodes.length + 1})` : 'Colour nodes';
}

/**
 * The selection lives in VX and not in the clip, so this is no edit, and the panel and picture are
 * refreshed by hand. The picture may change too, because a shown matte moves to the new node.
 */
function choose(clip: TimelineClip, n: number): void {
  selectNode(clip, n);
  renderInspector();
  redrawSoon();
}

const add = (node: GradeNode) => editClip((clip) => insertNode(clip, node));

/**
 * Here n is the selection, with 0 for the clip's grade, while the label shows n + 1. The node at
 * place 0 is therefore tab 1 and reads "2".
 */
function tabs(clip: TimelineClip, selected: number): TemplateResult {
  const tab = (n: number, label: string, on = true) =>
    html`<button role="tab" class="chip ${n === selected ? 'on' : ''} ${on ? '' : 'off'}"
      aria-selected=${String(n === selected)} @click=${() => choose(clip, n)}>${n + 1} ${label}</button>`;
  return html`<div class="chips" role="tablist" aria-label="Colour nodes">
      ${tab(0, 'Clip grade')}
      ${clip.nodes?.map((node, i) =>
        tab(
          i + 1,
          `${MODE_SIGNS[node.mode ?? ''] ?? ''}${node.name || defaultNodeName(node)}`,
          node.on !== false,
        ),
      )}
    </div>
    <div class="btnrow">
      <button class="btn" title="Add a node after the selected one" @click=${() => add(newGradeNode())}>+ Node</button>
      <button class="btn" title="Add a node with a circle window" @click=${() => {
        const node = newGradeNode();
        add({ ...node, ex: 0.25, win: { ...node.win, type: 'circle' } });
      }}>+ Window</button>
    </div>`;
}

/**
 * Looks the clip up at the click. Both lists go in whole, since gradeClips itself leaves out the
 * source and clips without a picture of their own.
 */
function useOnAllClips(): void {
  const clip = inspectedClip();
  if (clip) gradeClips([...VX.v1, ...VX.ovl], clip, (others) => `Used on ${others}.`);
}

function gradeButtons({ nodes }: TimelineClip): TemplateResult {
  // A missing `on` counts as on. An empty list would pass as all off, but the button isn't drawn
  // then.
  const allOff = nodes?.every(({ on }) => on === false) ?? false;
  const bypass = () =>
    editClip((clip) => {
      // All nodes get the same state: with one on and one off, the first click turns both off and
      // the next turns both on, so the mixture is not remembered. New records are made instead of
      // changing the old ones, which other copies of the clip may hold.
      clip.nodes &&= clip.nodes.map((node) => ({ ...node, on: allOff }));
    });
  return html`<div class="btnrow">
    <button class="btn" title="Copy this clip's whole grade, nodes included, to every clip" @click=${useOnAllClips}>Use this grade on all clips</button>
    ${nodes?.length ? html`<button class="btn" @click=${bypass}>${allOff ? 'Turn nodes on' : 'Bypass nodes'}</button>` : nothing}
  </div>`;
}

// ---------------------------------------------------------------- One node

type Format = (value: number) => string;
/**
 * The path starts at the node; sliders puts the node's own place in front of it.
 */
type Slider = readonly [path: string, label: string, min: number, max: number, step: number, format: Format];

const fmtStops = (value: number) => value.toFixed(2);
const signed = (path: string, label: string): Slider => [path, label, -1, 1, 0.01, fmtSigned];
const part = (path: string, label: string): Slider => [path, label, 0, 1, 0.01, fmtPercent];

/**
 * Kept apart from the edges because a gradient is drawn without size sliders.
 */
const SIZES: readonly Slider[] = [
  ['win.w', 'Width', 0.02, 1, 0.005, fmtPercent],
  ['win.h', 'Height', 0.02, 1, 0.005, fmtPercent],
];
const EDGES: readonly Slider[] = [
  ['win.rot', 'Angle', -180, 180, 1, fmtDegrees],
  part('win.soft', 'Soft edge'),
];
const KEY: readonly Slider[] = [
  ['q.h', 'Colour', 0, 360, 1, fmtDegrees],
  ['q.w', 'Colour range (360 = all)', 5, 360, 1, fmtDegrees],
  part('q.soft', 'Soft edge'),
  part('q.ylo', 'Darkest tone'),
  part('q.yhi', 'Brightest tone'),
];
/**
 * Zero is neutral for all but the two colours. Those do nothing by themselves: the tint is
 * multiplied by its amount, so with an amount of 0 the hue has no effect.
 */
const CORRECTION: readonly Slider[] = [
  ['ex', 'Exposure', -2, 2, 0.01, fmtStops],
  signed('con', 'Contrast'),
  signed('sat', 'Saturation'),
  signed('temp', 'Temperature'),
  signed('tint', 'Tint'),
  ['hue', 'Hue', -180, 180, 1, fmtDegrees],
  signed('hi', 'Highlights'),
  signed('sh', 'Shadows'),
  signed('lift', 'Lift (blacks)'),
  signed('gam', 'Gamma (mids)'),
  signed('gain', 'Gain (whites)'),
  ['shH', 'Shadow colour', 0, 360, 1, fmtDegrees],
  part('shA', 'Shadow colour amount'),
  ['hiH', 'Highlight colour', 0, 360, 1, fmtDegrees],
  part('hiA', 'Highlight colour amount'),
];

/**
 * Needs a whole node, because a missing value would become NaN. The value is read by the short
 * path but the field is bound to the full one: "win.w" at place 1 becomes "nodes.1.win.w".
 */
function sliders(node: WholeNode, place: number, rows: readonly Slider[]): TemplateResult[] {
  return rows.map(([path, label, min, max, step, format]) => {
    const value = Number(getPath(node, path));
    return sliderField(`nodes.${place}.${path}`, label, min, max, step, value, format(value));
  });
}

function head(clip: TimelineClip, node: WholeNode, place: number): TemplateResult {
  const path = `nodes.${place}`;
  // A title marks a button whose label is only a sign: it serves as tooltip and spoken name and
  // adds the narrow style class. Without one, `nothing` leaves both attributes out.
  const button = (label: string, run: (clip: TimelineClip) => void, disabled = false, title = '') =>
    html`<button class="btn ${title ? 'step' : ''}" title=${title || nothing} aria-label=${title || nothing}
      ?disabled=${disabled} @click=${() => editClip(run)}>${label}</button>`;
  const last = (clip.nodes?.length ?? 0) - 1;
  // Only the window survives, with its path. Name, mode, key, strength and corrections go back to
  // those of a new node, which is also switched on.
  const reset = (now: TimelineClip) => {
    now.nodes &&= now.nodes.with(place, { ...newGradeNode(), win: node.win });
  };
  // The fields write by path, while the buttons pass the clip to the functions for edits.
  // Duplicate lands right behind this node, since the panel shows the selected one, and is cloned
  // so that the two share no records. `live` compares the name with what the input really holds,
  // not with what was last rendered.
  return html`<div class="vnodejoin">
      ${checkField(`${path}.on`, 'On', node.on)}
      <select data-p="${path}.mode" aria-label="How this node joins the one before"
        title=${MODES_EXPLAINED}>${optionsHtml(MODES, node.mode ?? 'serial')}</select>
      <input type="text" data-p="${path}.name" maxlength="20" placeholder=${defaultNodeName(node)}
        aria-label="Node name" .value=${live(node.name)}>
    </div>
    <div class="btnrow fill">
      ${button('←', (now) => moveNode(now, place, -1), place === 0, 'Move earlier')}
      ${button('→', (now) => moveNode(now, place, 1), place === last, 'Move later')}
      ${button('Duplicate', (now) => insertNode(now, structuredClone(node)))}
      ${button('Reset', reset)}
      ${button('Delete', (now) => removeNode(now, place))}
    </div>`;
}

function windowFields(clip: TimelineClip, node: WholeNode, place: number, local: number): TemplateResult {
  const { win } = node;
  // Fixes the window where it is at the playhead and drops its path. Halfway between points at 0.2
  // and 0.6 it stays at 0.4, so the picture at this moment doesn't jump.
  const stop = () => editClip((now) => setWindow(now, place, (moving) => heldWindow(moving, local)));
  return html`<h4>Window</h4>
    ${selectField(`nodes.${place}.win.type`, 'Shape', NODE_WINDOW_SHAPES, win.type)}
    ${
      win.type === 'none'
        ? nothing
        : html`${positionSlider(place, win, 'x', 'Across', local)}
      ${positionSlider(place, win, 'y', 'Up and down', local)}
      ${win.type === 'grad' ? nothing : sliders(node, place, SIZES)}
      ${sliders(node, place, EDGES)}
      ${checkField(`nodes.${place}.win.inv`, 'Outside the window instead', win.inv)}
      <div class="btnrow">
        <button class="btn" @click=${() => placeNodeWindow(clip, place)}>Click the picture to place it</button>
        <button class="btn" @click=${() => trackNodeWindow(clip, place)}>${icon('target')}Follow the movement</button>
        ${win.trk?.length ? html`<button class="btn" @click=${stop}>Stop following</button>` : nothing}
      </div>`
    }`;
}

/**
 * While the key is off its sliders are only left out; their values stay in the node. The swatch
 * shows the hue alone, at a fixed saturation and lightness.
 */
function keyFields(node: WholeNode, place: number): TemplateResult {
  const { on, h } = node.q;
  return html`<h4>Key (only some colours or brightness)</h4>
    ${checkField(`nodes.${place}.q.on`, 'Only change some colours or tones', on)}
    ${
      on
        ? html`<span class="vhue" style="background:hsl(${h},70%,50%)"></span>${sliders(node, place, KEY)}`
        : nothing
    }`;
}

function nodeFields(clip: TimelineClip, place: number, local: number): TemplateResult {
  // The place must exist in the list. Filling in the defaults makes a copy, so drawing the panel
  // adds nothing to the clip.
  const node = wholeNode(clip.nodes![place]!);
  // Both must match, since another clip can have a node at the same place.
  const isShown = VX.nodeShow?.id === clip.id && VX.nodeShow.n === place;
  const show = (event: Event) => {
    // showMatte takes the selected node, which is the one drawn here. It changes only VX, so the
    // picture needs a redraw but the clip isn't edited.
    showMatte(clip, (event.target as HTMLInputElement).checked);
    redrawSoon();
  };
  return html`${head(clip, node, place)}
    ${sliders(node, place, [part('mix', 'Strength')])}
    ${windowFields(clip, node, place, local)}
    ${keyFields(node, place)}
    <label class="check"><input type="checkbox" id="vNodeShow" .checked=${live(isShown)} @change=${show}>Show what this node changes</label>
    <h4>Correction</h4>
    ${sliders(node, place, CORRECTION)}`;
}

export function nodePanel({ item, local }: Inspected): TemplateResult {
  const clip = item as TimelineClip;
  // Clamped to this clip's list, as the selection is shared by all clips: a selection of 5 on a
  // clip with two nodes gives 2, so place 1 is drawn. With no nodes it gives 0, and the hint
  // appears instead of fields.
  const selected = selectedNodeIndex(clip);
  return html`<div id="vNodes" class="vnodes rows">
    ${tabs(clip, selected)}
    ${
      selected === 0
        ? html`<p class="hint">Node 1 is the clip's main grade (Colour, Curves and Colour wheels above). Add nodes to stack more corrections, each with its own window, key and strength.</p>`
        : nodeFields(clip, selected - 1, local)
    }
    ${gradeButtons(clip)}
  </div>`;
}
