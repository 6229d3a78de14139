/** A clip's nodes as boxes, with lines that say which works on the picture of which. */
import { html, nothing, svg, type TemplateResult } from 'lit-html';
import { type ContextMenuItem, icon, showContextMenu } from '../../../shell';
import type { GradeNode, TimelineClip } from '../../core';
import { defaultNodeName, nodeGroups, selectedNodeIndex, wholeNode } from '../nodes';
import {
  addNode,
  addWindowNode,
  chooseNode,
  colourClip,
  deleteNode,
  gradeTarget,
  resetGrade,
  switchNode,
} from './target';

/**
 * The size of a box, in units of the drawing.
 */
const [WIDTH, HEIGHT] = [86, 50];
/** Between columns, between boxes of one column, and for what mixes these. */
const [ACROSS, DOWN, MIXER] = [34, 14, 30];
/** On both sides, for where the picture comes from and goes to. */
const LEFT = 40;
const END = 16;
/** Smaller than this the names can't be read; then the graph scrolls. */
const LEAST_SCALE = 0.72;
/**
 * In characters, with the ellipsis included.
 */
const LONGEST_NAME = 13;

export interface NodeBox {
  /** 0 is the clip's own grade. */
  n: number;
  /**
   * The left edge of the box.
   */
  x: number;
  /** From the middle line. */
  y: number;
}

/**
 * One step of the chain: its boxes all get the picture that leaves the column before.
 */
interface NodeColumn {
  boxes: NodeBox[];
  /** Where the pictures of several boxes become one. */
  mixer: { x: number; title: string } | null;
}

/** The columns from left to right: nodes that work on the same picture stand over each other. */
export function placeNodes(nodes: readonly GradeNode[]): {
  columns: NodeColumn[];
  width: number;
  height: number;
} {
  // The number runs on through all columns and starts at 1, because 0 is the clip's own grade.
  let [n, x, most] = [1, LEFT, 1];
  // The group with null puts the clip's own grade first, so there is a column even without nodes.
  const columns = [[null], ...nodeGroups(nodes)].map((group, i): NodeColumn => {
    const left = x;
    const isStacked = group.length > 1;
    most = Math.max(most, group.length);
    // A stacked column is wider by the room for its mixer. With two parallel nodes after the clip
    // grade, the columns start at 40 and 160, x ends at 310, the mixer is at 268 and the whole is
    // 316 wide and 128 high.
    x += WIDTH + ACROSS + (isStacked ? MIXER : 0);
    // Boxes spread evenly about the middle line: one is at 0, two at -32 and 32, three at -64, 0
    // and 64.
    const boxes = group.map((_, k) => ({
      n: i === 0 ? 0 : n++,
      x: left,
      y: (k - (group.length - 1) / 2) * (HEIGHT + DOWN),
    }));
    // The second node decides, since the first one's mode doesn't say how the others join it. In a
    // column of one this title goes unused.
    const title = group[1]?.mode === 'layer' ? 'Layer mixer' : 'Parallel mixer';
    return { boxes, mixer: isStacked ? { x: x - ACROSS - 8, title } : null };
  });
  // The last gap is taken off again and replaced by the margin.
  return { columns, width: x - ACROSS + LEFT, height: most * (HEIGHT + DOWN) };
}

const shortened = (name: string) => (name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME - 1)}…` : name);
const twoDigits = (n: number) => String(n).padStart(2, '0');

/**
 * Both control points lie at half the way across, each at the height of its own end, so the line
 * leaves and arrives level. Between equal heights it is straight.
 */
function wire(x0: number, y0: number, x1: number, y1: number): TemplateResult {
  const middle = (x0 + x1) / 2;
  return svg`<path class="wire" d="M${x0},${y0}C${middle},${y0} ${middle},${y1} ${x1},${y1}"></path>`;
}

/**
 * Its rows act on the selected node, not on one that is passed in, so a caller who means a certain
 * node must select it first.
 */
function openNodeMenu(x: number, y: number): void {
  const clip = colourClip();
  const node = clip && gradeTarget(clip).node;
  // The clip's own grade has no node: it can be reset, but not switched, deleted or given a
  // parallel or layer node here.
  const isNode = Boolean(node);
  const rows: readonly ContextMenuItem[] = [
    ['plus', 'Add serial node', 'Alt+S', () => addNode('serial'), true],
    ['plus', 'Add parallel node', 'Alt+P', () => addNode('parallel'), isNode],
    ['plus', 'Add layer node', 'Alt+L', () => addNode('layer'), isNode],
    ['target', 'Add window node', '', addWindowNode, true],
    null,
    [
      node?.on === false ? 'eye' : 'eyeoff',
      node?.on === false ? 'Enable node' : 'Disable node',
      'Ctrl+D',
      switchNode,
      isNode,
    ],
    ['undo', 'Reset node', '', resetGrade, true],
    ['del', 'Delete node', 'Del', deleteNode, isNode],
  ];
  showContextMenu(rows, x, y);
}

function box(clip: TimelineClip, { n, x, y }: NodeBox): TemplateResult {
  // Number 1 is the first entry of the list. The label shows one more than n, so the clip's grade
  // reads 01 and the first added node 02.
  const node = n > 0 ? wholeNode(clip.nodes![n - 1]!) : null;
  const name = node ? node.name || defaultNodeName(node) : 'Clip grade';
  const isSelected = selectedNodeIndex(clip) === n;
  const [right, top] = [x + WIDTH - 12, y - 13];
  const menu = (event: MouseEvent) => {
    event.preventDefault();
    // Must come before the menu opens, which reads the selection.
    chooseNode(n);
    openNodeMenu(event.clientX, event.clientY);
  };
  // An SVG group doesn't react to keys as a real button does, so Enter and Space are handled here.
  // The event stops here, so no handler further up takes the same press for a shortcut.
  const press = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    event.stopPropagation();
    chooseNode(n);
  };
  return svg`<g class="node ${isSelected ? 'cur' : ''} ${node?.on === false ? 'off' : ''}" role="button" tabindex="0"
      aria-label="Node ${twoDigits(n + 1)}: ${name}${node?.on === false ? ', off' : ''}" aria-pressed=${String(isSelected)}
      @click=${() => chooseNode(n)} @contextmenu=${menu} @keydown=${press}>
    <rect x=${x} y=${y - HEIGHT / 2} width=${WIDTH} height=${HEIGHT} rx="8"></rect>
    <text class="no" x=${x + 9} y=${y - 8}>${twoDigits(n + 1)}</text>
    <text x=${x + 9} y=${y + 13}>${shortened(name)}</text>
    ${node && node.win.type !== 'none' ? svg`<circle class="sign" cx=${right} cy=${top} r="4"></circle>` : nothing}
    ${node?.q.on ? svg`<path class="sign" d="M${right - 13},${top - 4}l4,8h-8z"></path>` : nothing}
    ${node?.mode && node.mode !== 'serial' ? svg`<text class="no" x=${x + 28} y=${y - 8}>${node.mode === 'layer' ? 'L' : 'P'}</text>` : nothing}
  </g>`;
}

function drawing(clip: TimelineClip): TemplateResult {
  const { columns, width, height } = placeNodes(clip.nodes ?? []);
  // Where the picture leaves the column before. Each pass reads it and then moves it on, so the
  // columns must be taken from left to right.
  let end = END;
  const parts = columns.map(({ boxes, mixer }) => {
    const from = end;
    const x = boxes[0]!.x + WIDTH;
    // The right tip of the mixer, or the right side of a single box. In the example of two
    // parallel nodes it goes from 16 to 126 and then 276, and the last wire runs from there to
    // 300.
    end = mixer ? mixer.x + 8 : x;
    return svg`${boxes.map((one) => wire(from, 0, one.x, one.y))}
      ${
        mixer
          ? svg`${boxes.map((one) => wire(x, one.y, mixer.x - 8, 0))}
            <path class="mixer" d="M${mixer.x - 8},0l8,-8l8,8l-8,8z"><title>${mixer.title}</title></path>`
          : nothing
      }
      ${boxes.map((one) => box(clip, one))}`;
  });
  // The view starts at minus half the height, which puts the middle line at 0, where single boxes
  // and the two ends lie. The drawing is never larger than its own size and shrinks to 0.72 of it
  // at the least.
  return html`<svg class="cpgraph" viewBox="0 ${-height / 2} ${width} ${height}" style="max-width:${width}px;max-height:${height}px;min-height:${LEAST_SCALE * height}px;min-width:${LEAST_SCALE * width}px"
      role="group" aria-label="Node graph">
    ${parts}
    ${wire(end, 0, width - END, 0)}
    <circle class="end" cx=${END} cy="0" r="4"></circle>
    <circle class="end" cx=${width - END} cy="0" r="4"></circle>
  </svg>`;
}

export function nodesPanel(clip: TimelineClip | null): TemplateResult {
  const add = (mode: 'serial' | 'parallel' | 'layer', label: string, title: string) =>
    html`<button class="btn" title=${title} ?disabled=${!clip} @click=${() => addNode(mode)}>${label}</button>`;
  // The place comes from the button rather than the pointer, so the menu also opens in the right
  // spot when the button is pressed by keyboard.
  const menu = ({ currentTarget }: Event) => {
    const { left, bottom } = (currentTarget as Element).getBoundingClientRect();
    openNodeMenu(left, bottom + 4);
  };
  return html`<div class="phead"><h2>Nodes</h2>
      ${add('serial', '+ Serial', 'Add a serial node (Alt+S)')}
      ${add('parallel', '+ Parallel', 'Add a parallel node (Alt+P)')}
      ${add('layer', '+ Layer', 'Add a layer node (Alt+L)')}
      <button class="btn icon" title="Node menu" aria-label="Node menu" ?disabled=${!clip} aria-haspopup="menu" @click=${menu}>${icon('dots')}</button>
    </div>
    <div class="cpgraphs">${clip ? drawing(clip) : html`<p class="hint">Select a clip to see its nodes.</p>`}</div>`;
}
