/** The fourth tab: the part of the picture that a node changes. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { fmtDegrees, fmtPercent, inspected, type NodeWindow, sliderField, type TimelineClip } from '../../core';
import { heldWindow, trackNodeWindow } from '../nodes';
import { addWindowNode, editNode, gradeTarget } from './target';

const SHAPES: readonly (readonly [NodeWindow['type'], string])[] = [
  ['none', 'None'],
  ['circle', 'Circle'],
  ['rect', 'Box'],
  ['grad', 'Gradient'],
];

/**
 * Copies the node and its window instead of writing to them. The function gets the window of the
 * node that editNode hands over, not the one this tab was drawn with, so a button changes its own
 * field and leaves the rest as that node has it.
 */
const change = (next: (win: NodeWindow) => NodeWindow) =>
  editNode((node) => ({ ...node, win: next(node.win) }));

export function windowTab(clip: TimelineClip): TemplateResult {
  const { node, path, place } = gradeTarget(clip);
  if (!node) {
    return html`<div class="cpnone"><p>Windows work on added nodes.</p>
      <button class="btn" @click=${addWindowNode}>Add a window node</button></div>`;
  }
  const { win } = node;
  const invert = (event: Event) => {
    // Read before change is called, so that the updater holds a plain boolean and no longer needs
    // the event.
    const inv = (event.target as HTMLInputElement).checked;
    change((now) => ({ ...now, inv }));
  };
  // A shape is only the window's type: the other fields are carried over, so going from Circle to
  // None and back keeps the size, rotation and softness.
  const shapes = html`<div class="seg" role="group" aria-label="Shape">${SHAPES.map(
    ([type, label]) =>
      html`<button aria-pressed=${String(win.type === type)} @click=${() => change((now) => ({ ...now, type }))}>${label}</button>`,
  )}</div>`;
  // Without a shape there is nothing to track, soften or turn, so only the buttons that choose one
  // are drawn.
  if (win.type === 'none') return html`<div class="cpside">${shapes}</div>`;
  return html`<div class="cpside">${shapes}
      <p class="hint">Drag the window on the picture: inside to move it, the handles to size and turn it.</p>
      <button class="btn" @click=${() => trackNodeWindow(clip, place)}>Track the window</button>
      ${
        win.trk?.length
          ? html`<button class="btn" @click=${() => change((now) => heldWindow(now, inspected().local))}>Clear tracking</button>`
          : nothing
      }
    </div>
    <div class="cpbars one rows">
      ${sliderField(`${path}.win.soft`, 'Softness', 0, 1, 0.01, win.soft, fmtPercent(win.soft))}
      ${sliderField(`${path}.win.rot`, 'Rotation', -180, 180, 1, win.rot, fmtDegrees(win.rot))}
      <label class="check"><input type="checkbox" .checked=${live(win.inv)} @change=${invert}>Invert</label>
    </div>`;
}
