/** Typing on the page itself: a field that looks and breaks its lines as the layer does. */
import { byId, languageOfCapitals, listen } from '../../../shell';
import { layerById } from '../document';
import { centreOf, docToScreen, turn } from '../geometry';
import { endDesignGesture, openDesignStep, refreshAfterStep } from '../history/undo';
import { imDraw, refreshPanels, renderRightPanel } from '../operations';
import { IM } from '../state';
import type { TextLayer } from '../types';
import { fontCss, lineHeight } from './font-css';
import { baselineShift, directionOf, imLayoutText, roomForLetters, WRAP_ROOM } from './lines';
import { endTyping, typeWords } from './room';
import { showWords } from './show-words';

const box = () => byId<HTMLTextAreaElement>('imEdit');

function edited(): TextLayer | null {
  const layer = layerById(IM.editing);
  return layer?.type === 'text' ? layer : null;
}

export function startTextEdit(layer: TextLayer): void {
  commitTextEdit();
  typing.begin();
  IM.editing = layer.id;
  IM.sel = [layer.id];
  const field = box();
  field.value = layer.text;
  field.hidden = false;
  placeTextEditor();
  field.focus({ preventScroll: true });
  field.select();
  refreshPanels();
  imDraw();
}

/** The selection and words of a text that was added with words of ours. A new list means that something else was selected. */
let waiting: { readonly sel: readonly string[]; readonly text: string } | null = null;

/** What is typed next takes the place of the words, without a press on the text. */
export function waitForWords({ text }: Pick<TextLayer, 'text'>): void {
  waiting = { sel: IM.sel, text };
}

/** A letter that is pressed on the page. When it is meant for the text, it comes into the field by itself. */
export function typeOverWords({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  const isLetter = (key.length === 1 && key !== ' ') || key === 'Dead';
  const layer = waiting?.sel === IM.sel ? layerById(IM.sel[0]) : undefined;
  if (!isLetter || ctrlKey || metaKey || altKey || layer?.type !== 'text' || layer.text !== waiting?.text)
    return false;
  waiting = null;
  startTextEdit(layer);
  return true;
}

/** Keeps the field over its layer, with every frame: the view may change in many ways. */
export function placeTextEditor(): void {
  const layer = edited();
  if (!layer) return;
  const { w, h, size, rot = 0, ls = 0, pad = 0, color, align = 'center', upper, bgc, stroke, shadow } = layer;
  const [x, y] = docToScreen(centreOf(layer));
  const lower = baselineShift(layer);
  const [inside, moved] = pad >= Math.abs(lower) ? [lower, 0] : [0, lower];
  // Without room for them the field would cut such letters off, and scroll to the one typed last.
  const { sides, ends, wraps } = roomForLetters(layer);
  // A page puts the start of a line that is too long at the left edge, so that edge moves out where nothing wraps.
  const left = wraps || align === 'left' ? sides : 0;
  const right = wraps || align !== 'center' ? sides : 0;
  // In the page's own pixels, so that lines break just where they will be drawn.
  box().lang = upper ? languageOfCapitals(layer.text) : '';
  Object.assign(box().style, {
    width: `${w + WRAP_ROOM + 2 * sides}px`,
    height: `${Math.max(h, size * lineHeight(layer)) + 2 * ends}px`,
    transform: `translate(${x}px, ${y}px) rotate(${rot}deg) scale(${IM.z}) translate(-50%, -50%) translateY(${moved}px)`,
    font: fontCss(layer),
    lineHeight: String(lineHeight(layer)),
    letterSpacing: `${ls}px`,
    padding: `${ends + pad + inside}px ${right + pad}px ${ends + pad - inside}px ${left + pad}px`,
    color: typeof color === 'string' ? color : (color?.a ?? '#111'),
    textAlign: align,
    direction: directionOf(layer),
    textTransform: upper ? 'uppercase' : 'none',
    background: bgc ?? 'none',
    clipPath: bgc ? `inset(${ends}px ${sides}px round ${Math.min(h / 2, size * 0.25)}px)` : 'none',
    webkitTextStroke: stroke?.w ? `${2 * stroke.w}px ${stroke.c}` : '0',
    textShadow: shadow ? `${shadow.x}px ${shadow.y}px ${shadow.b}px ${shadow.c}` : 'none',
  });
}

/** Between the line that is typed and the edge of what can be seen. */
const GAP_PX = 8;

/** Moves the page until the line that is typed shows: the screen's keyboard may lie over it. */
export function showTypedLine(): void {
  const layer = edited();
  if (!layer) return;
  const { value, selectionEnd, parentElement } = box();
  const before = { ...layer, text: value.slice(0, selectionEnd) };
  imLayoutText(before);
  const line = layer.size * lineHeight(layer);
  const [x, y] = centreOf(layer);
  const [, down] = turn([0, before.h - (layer.h + line) / 2], layer.rot ?? 0);
  const [, middle] = docToScreen([x, y + down]);
  const half = (line / 2) * IM.z + GAP_PX;
  const stage = parentElement!.getBoundingClientRect();
  const { offsetTop, height } = visualViewport!;
  const above = Math.max(0, offsetTop - stage.top) - (middle - half);
  const below = Math.min(stage.height, offsetTop + height - stage.top) - (middle + half);
  const by = Math.max(above, Math.min(0, below));
  if (by === 0) return;
  IM.oy += by;
  imDraw();
}

const REST_MS = 1000;
let typedAt = 0;
let isResting = false;

function type(): void {
  const layer = edited();
  if (!layer) return;
  typedAt = Date.now();
  typeWords(layer, box().value);
  showTypedLine();
  placeTextEditor();
  refreshAfterStep();
  renderRightPanel();
}

/** Ends typing: one undo step for all of it. A text that was emptied goes. */
const typing = openDesignStep((before) => {
  if (isResting) {
    endDesignGesture(before);
    return;
  }
  const layer = edited();
  IM.editing = null;
  endTyping();
  box().hidden = true;
  if (layer && !layer.text.trim() && IM.doc) {
    IM.doc.layers = IM.doc.layers.filter(({ id }) => id !== layer.id);
    IM.sel = [];
  }
  endDesignGesture(before);
  refreshPanels();
  imDraw();
});
export const commitTextEdit = (): void => typing.end();

/** What others do comes in between two steps, once nobody has typed for a moment. The cursor stays where it is. */
export function whileTypingRests(change: () => void): void {
  if (IM.editing === null || IM.drag || Date.now() - typedAt < REST_MS) return;
  isResting = true;
  typing.end();
  isResting = false;
  change();
  typing.begin();
  const layer = edited();
  if (layer) showWords(box(), layer.text);
  else commitTextEdit();
}

export function startInlineEdit(): void {
  const field = box();
  listen(field, 'input', type);
  // A press on the page may begin another edit, which ends this one itself.
  listen(field, 'blur', () => setTimeout(() => document.activeElement !== field && commitTextEdit()));
  listen(field, 'keydown', (event) => {
    event.stopPropagation();
    if (event.key === 'Escape') commitTextEdit();
  });
}
