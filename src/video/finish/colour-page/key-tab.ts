/** The third tab: the colours and tones that a node changes, which a press on the picture can choose. */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { byId, type Close, clamp, hintText, listen, luma, showToast } from '../../../shell';
import {
  cleanScratch,
  compose,
  fmtDegrees,
  fmtPercent,
  type NodeKey,
  type PreviewFrames,
  redrawSoon,
  renderInspector,
  sliderField,
  type TimelineClip,
  VX,
  withShownFrames,
} from '../../core';
import { nodeGroups, showMatte } from '../nodes';
import { COLOUR_PAGE } from './state';
import { addNode, colourClip, editNode, gradeTarget } from './target';

/**
 * The comparison in compare.ts uses 5, so the two don't ask for the same scratch canvas.
 */
const SLOT = 7;
/** Pixels around the one that is pressed: single ones may be noise. */
const AROUND = 2;
/**
 * In degrees of hue: the least width that a repeated pick leaves.
 */
const NARROWEST = 30;
/**
 * How far the key reaches below and above the brightness of the picked colour.
 */
const TONES = 0.3;

type Rgb = readonly [red: number, green: number, blue: number];

/** The key that chooses a colour, whose parts are 0 to 1, and what is much like it. */
export function keyFor([r, g, b]: Rgb, old: NodeKey): NodeKey {
  // The hue is found from the strongest part and the difference of the other two, in sixths of a
  // circle. For 0.8, 0.4, 0.2 the range is 0.6 and the turn 1/3, so the hue is 20 degrees. With
  // green and blue swapped the turn is -1/3, and adding 360 makes it 340 instead of -20.
  const [most, least] = [Math.max(r, g, b), Math.min(r, g, b)];
  const range = most - least;
  // For a pure grey this divides zero by zero; the result is not used then, because the hue below
  // is set to 0 when the range is tiny.
  const turn = most === r ? (g - b) / range : most === g ? 2 + (b - r) / range : 4 + (r - g) / range;
  const grey = luma(r, g, b);
  const rounded = (value: number) => Math.round(100 * clamp(value, 0, 1)) / 100;
  // A key that was already on keeps its width, but at least 30: 12 becomes 30 and 90 stays. One
  // that was off starts at 40. The brightness limits are cut to 0 to 1, so a grey of 0.1 gives 0
  // to 0.4. The softness stays as it was.
  return {
    ...old,
    on: true,
    h: range > 1e-5 ? Math.round(60 * turn + 360) % 360 : 0,
    w: old.on ? Math.max(NARROWEST, old.w) : 40,
    ylo: rounded(grey - TONES),
    yhi: rounded(grey + TONES),
  };
}

/** The clip as it reaches its selected node, and nothing else that would lie over it. */
function pictureBefore(
  clip: TimelineClip,
  width: number,
  height: number,
  frames: PreviewFrames,
): OffscreenCanvas {
  const selected = clip.nodes?.[gradeTarget(clip).place];
  // Nodes that are off are left out, except the selected one, which must remain so that its group
  // can be found below.
  const groups = nodeGroups((clip.nodes ?? []).filter((node) => node === selected || node.on !== false));
  // Groups before the selected node's own are kept; nodes beside it get the same picture and don't
  // count. With groups A, then B and C, then D, and C selected, the index is 1 and only A remains.
  // With no selected node the index is 0 and no node is applied.
  const at = selected ? groups.findIndex((group) => group.includes(selected)) : 0;
  // Works on copies, so the project keeps its nodes.
  const bare = <C extends TimelineClip>(one: C): C =>
    one.id === clip.id ? { ...one, nodes: groups.slice(0, at).flat() } : one;
  const { canvas, pen } = cleanScratch(SLOT, width, height);
  const project = {
    ...VX,
    texts: [],
    v1: VX.v1.map(bare),
    ovl: VX.ovl.filter(({ id }) => id === clip.id).map(bare),
  };
  compose(pen, width, height, VX.time, frames, project);
  return canvas;
}

function pick(event: PointerEvent, frames: PreviewFrames): void {
  const clip = colourClip();
  const canvas = byId<HTMLCanvasElement>('vPrev');
  const { left, top, width, height } = canvas.getBoundingClientRect();
  // A preview without width would make the divisions below meaningless.
  if (!clip || width === 0) return;
  const side = 2 * AROUND + 1;
  // Gives the first pixel of a square of five, kept wholly inside the canvas. At a width of 1920,
  // the middle gives 958, so 958 to 962 are read; the right edge gives 1915 rather than 1918.
  const inside = (part: number, size: number) => clamp(Math.floor(part * size) - AROUND, 0, size - side);
  const x = inside((event.clientX - left) / width, canvas.width);
  const y = inside((event.clientY - top) / height, canvas.height);
  const pen = pictureBefore(clip, canvas.width, canvas.height, frames).getContext('2d')!;
  const { data } = pen.getImageData(x, y, side, side);
  // The data holds four values per pixel, so the remainder by 4 picks the channel. Dividing by 25
  // pixels and by 255 gives a mean from 0 to 1.
  const mean = (channel: number) =>
    data.reduce((sum, value, i) => (i % 4 === channel ? sum + value : sum), 0) / side ** 2 / 255;
  const colour: Rgb = [mean(0), mean(1), mean(2)];
  const done = editNode((node) => ({ ...node, q: keyFor(colour, node.q) }));
  if (!done) return;
  showMatte(colourClip() ?? clip, true);
  renderInspector();
  redrawSoon();
  showToast('Key set from the picture. The matte is showing; turn off Show matte to see the result.');
}

/**
 * Does nothing while no picker is up, so armPicker can call it in either state.
 */
let putAway: Close = () => {};

/** Takes the picker up or puts it away. While it is up, the next press on the picture is for it alone. */
export function armPicker(on: boolean): void {
  // Comes first, so taking the picker up twice leaves one listener, not two.
  putAway();
  if (on) {
    const stage = byId('vPrevWrap');
    const forget = listen(
      stage,
      'pointerdown',
      (event: PointerEvent) => {
        event.preventDefault();
        event.stopImmediatePropagation();
        // Must be read before armPicker(false), which clears the flag.
        const isWanted = COLOUR_PAGE.pick;
        armPicker(false);
        if (isWanted) withShownFrames((frames) => pick(event, frames));
      },
      { capture: true },
    );
    stage.classList.add('vplacing');
    putAway = () => {
      putAway = () => {};
      stage.classList.remove('vplacing');
      forget();
    };
    showToast(hintText('Click the colour in the picture.'));
  }
  COLOUR_PAGE.pick = on;
  renderInspector();
}

export function keyTab(clip: TimelineClip): TemplateResult {
  const { node, path, place } = gradeTarget(clip);
  if (!node) {
    return html`<div class="cpnone"><p>Keys work on added nodes, so the clip grade stays clean.</p>
      <button class="btn" @click=${() => addNode('serial')}>Add a node</button></div>`;
  }
  const { q } = node;
  // The matte may be showing for another node or clip, so both have to match.
  const isShown = VX.nodeShow?.id === clip.id && VX.nodeShow.n === place;
  const checked = (event: Event) => (event.target as HTMLInputElement).checked;
  const show = (event: Event) => {
    showMatte(clip, checked(event));
    renderInspector();
    redrawSoon();
  };
  // A click changes a checkbox by itself. With live, lit compares with its actual state rather
  // than the last rendered one, so the box returns to the stored value even if the edit changed
  // nothing.
  return html`<div class="cpside">
      <label class="check"><input type="checkbox" .checked=${live(q.on)}
        @change=${(event: Event) => editNode((now) => ({ ...now, q: { ...now.q, on: checked(event) } }))}>Key on colour and brightness</label>
      <button class="btn" id="cpPick" aria-pressed=${String(COLOUR_PAGE.pick)}
        @click=${() => armPicker(!COLOUR_PAGE.pick)}>Pick from the picture</button>
      <label class="check"><input type="checkbox" id="cpMatte" .checked=${live(isShown)} @change=${show}>Show matte</label>
    </div>
    <div class="cpbars one rows">
      <span class="vhue" style="background:hsl(${q.h},70%,50%)"></span>
      ${sliderField(`${path}.q.h`, 'Hue', 0, 360, 1, q.h, fmtDegrees(q.h))}
      ${sliderField(`${path}.q.w`, 'Hue width (360 = all)', 5, 360, 1, q.w, fmtDegrees(q.w))}
      ${sliderField(`${path}.q.soft`, 'Softness', 0, 1, 0.01, q.soft, fmtPercent(q.soft))}
      ${sliderField(`${path}.q.ylo`, 'Luminance low', 0, 1, 0.01, q.ylo, fmtPercent(q.ylo))}
      ${sliderField(`${path}.q.yhi`, 'Luminance high', 0, 1, 0.01, q.yhi, fmtPercent(q.yhi))}
    </div>`;
}
