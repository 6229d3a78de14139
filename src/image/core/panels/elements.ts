/** The tab "Elements": texts, shapes and stickers that one press puts on the page. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { tileKeys } from '../../../shell';
import { imAddShape, imAddText } from '../commands/add';
import { isDarkColor } from '../content/colours';
import { DESIGN_TEXT_PRESETS, type TextPreset } from '../content/fonts';
import { shapePath } from '../render/paint-shape';
import { IM } from '../state';
import { type ShapeKind, shapeKinds } from '../tables/drawing';
import type { LeftSection } from '../tables/panels';
import { plainFamily } from '../text/font-css';
import { loadDesignFont } from '../text/fonts';
import { waitForWords } from '../text/inline-edit';

/** Sizes of ready-made texts are those of a page this wide. */
const USUAL_PAGE = 1080;

/**
 * Scales all lengths of the preset by the page width: on a page 2160 wide the factor is 2, so a
 * size of 48 becomes 96. Without a document the factor is 1. Padding, letter spacing and outline
 * are written only if the preset has them, and must follow the spread to replace its values.
 */
function addPreset(preset: TextPreset): void {
  const factor = (IM.doc?.w ?? USUAL_PAGE) / USUAL_PAGE;
  const { size, pad, stroke, ls } = preset;
  const added = imAddText({
    ...preset,
    size: Math.round(size * factor),
    ...(pad ? { pad: pad * factor } : {}),
    ...(ls ? { ls: ls * factor } : {}),
    ...(stroke ? { stroke: { ...stroke, w: stroke.w * factor } } : {}),
  });
  // Nothing may have been added, and then there is no text to wait for.
  if (added) waitForWords(added);
}

/** As the text will look, as far as it can be read on the panel. */
function presetStyle({ font, weight = 400, italic, color, stroke, bgc, shadow }: TextPreset): string {
  // A gradient, or a dark colour without a background of its own, is left out, and the label keeps
  // the colour of the panel.
  const isReadable = typeof color === 'string' && (bgc || !isDarkColor(color));
  return [
    `font-family:'${plainFamily(font)}',var(--sans)`,
    `font-weight:${weight}`,
    italic ? 'font-style:italic' : '',
    isReadable ? `color:${color}` : '',
    stroke && !isDarkColor(stroke.c) ? `-webkit-text-stroke:1px ${stroke.c}` : '',
    bgc ? `background:${bgc};padding:5px 9px;border-radius:4px` : '',
    shadow ? `text-shadow:0 0 10px ${shadow.c}` : '',
  ]
    .filter(Boolean)
    .join(';');
}

function texts(): TemplateResult {
  // Loading is started but not awaited: the buttons appear at once, and each draws its label in
  // its font when that has arrived.
  for (const [, { font }] of DESIGN_TEXT_PRESETS) void loadDesignFont(font);
  return html`<div class="imtx" @keydown=${tileKeys}>${DESIGN_TEXT_PRESETS.map(
    ([label, preset], i) =>
      html`<button data-tx=${i} @click=${() => addPreset(preset)}><span style=${presetStyle(preset)}>${label}</span></button>`,
  )}</div>`;
}

const THUMB = 56;
/**
 * Leaves 7 units free at either end of the longest side, as the shape stands in the middle of 56.
 */
const LONGEST_SIDE = 42;

function drawShapeThumb(canvas: HTMLCanvasElement, kind: ShapeKind): void {
  const [across, down] = kind.first ?? [1, 1];
  // Fits the proportions of the shape into the square: 2 by 1 gives a side of 21, so 42 by 21. A
  // kind without `first` is drawn square. The height is at least 4, so that a very flat shape can
  // still be seen.
  const side = LONGEST_SIDE / Math.max(across, down);
  const [w, h] = [side * across, Math.max(4, side * down)];
  const fields = kind.fields?.(w);
  const context = canvas.getContext('2d')!;
  const fine = canvas.width / THUMB;
  // Puts the origin in the middle and makes one unit 1/56 of the canvas, whatever its number of
  // pixels: at 112 pixels `fine` is 2.
  context.setTransform(fine, 0, 0, fine, canvas.width / 2, canvas.width / 2);
  context.clearRect(-THUMB, -THUMB, 2 * THUMB, 2 * THUMB);
  // Width and height come last, so that the fields of the kind cannot replace them.
  shapePath(context, { kind: kind.id, ...fields, w, h });
  context.fillStyle = '#9aa4b1';
  context.strokeStyle = '#9aa4b1';
  context.lineWidth = 3;
  context.lineCap = 'round';
  // Only a fill of exactly `null` means an outline. A kind that says nothing about its fill is
  // filled.
  if (kind.line || fields?.fill === null) context.stroke();
  else context.fill();
}

/** One for each kind, so that a thumbnail is drawn once and not at each refresh. */
const drawers = new Map<string, (canvas?: Element) => void>();

/**
 * lit-html calls a ref again when it is given another function, so handing out the same one for a
 * kind is what spares the redrawing. It is called with undefined when the canvas goes away, hence
 * the test.
 */
function drawerOf(kind: ShapeKind): (canvas?: Element) => void {
  let draw = drawers.get(kind.id);
  if (!draw) {
    draw = (canvas) => canvas && drawShapeThumb(canvas as HTMLCanvasElement, kind);
    drawers.set(kind.id, draw);
  }
  return draw;
}

function shapes(): TemplateResult {
  // Rounded up so that fractions stay sharp: a ratio of 1.5 gives 112 pixels.
  const side = THUMB * Math.ceil(devicePixelRatio);
  return html`<div class="imsh" @keydown=${tileKeys}>${shapeKinds.rows().map(
    (kind) =>
      html`<button data-sh=${kind.id} title=${kind.label} aria-label=${kind.label} @click=${() => imAddShape(kind.id)}>
        <canvas width=${side} height=${side} ${ref(drawerOf(kind))}></canvas></button>`,
  )}</div>`;
}

/**
 * Split at single spaces, so two in a row would make an empty button.
 */
const STICKERS =
  '😀 😂 😍 🥳 😎 🤯 😭 👍 👏 🙌 🔥 ✨ 💯 🎉 ❤️ 💔 ⭐ 🌟 ⚡ 💥 💡 📌 📣 🎯 🏆 🎁 🎂 🍕 ☕ 🎵 📸 🎬 🚀 🌈 ☀️ 🌙 🌊 🌸 🍀 💰 ✅ ❌ ⚠️ ➡️ ⬅️ ⬆️ ⬇️'.split(
    ' ',
  );

/**
 * A sticker is a text layer with one sign. On a page of 1080 by 1350 it gets 22% of the shorter
 * side, rounded to 238, and a box 1.4 times as wide, 333.2.
 */
function addSticker(sign: string): void {
  if (!IM.doc) return;
  const size = Math.round(0.22 * Math.min(IM.doc.w, IM.doc.h));
  imAddText({ text: sign, size, font: 'Inter', weight: 400, w: 1.4 * size, name: `Sticker ${sign}` });
}

const stickers = () =>
  html`<div class="imem" @keydown=${tileKeys}>${STICKERS.map(
    (sign) =>
      html`<button data-em=${sign} aria-label="Sticker ${sign}" @click=${() => addSticker(sign)}>${sign}</button>`,
  )}</div>`;

/** Icons, photo frames, grids, codes and the brand follow from 400 on. */
export const ELEMENTS: readonly LeftSection[] = [
  { id: 'texts', tab: 'design', order: 100, title: 'Text', body: texts },
  { id: 'shapes', tab: 'design', order: 200, title: 'Shapes', body: shapes },
  { id: 'stickers', tab: 'design', order: 300, title: 'Stickers', body: stickers },
];
