/** The others' cursors and selections over the page, and this one's on its way to them. */
import { listen } from '../../../shell';
import {
  docToScreen,
  IM,
  layerById,
  newCanvas,
  type Overlay,
  screenToDoc,
  traceLayer,
  viewCanvas,
} from '../../core';
import {
  collabIdentity,
  IMC,
  isLive,
  isOnOpenPage,
  openPage,
  type Peer,
  peersHere,
  sendCollab,
} from './collab';

const CURSOR_MS = 60;
const SHOWN_MS = 15_000;
/** Of a larger selection the others see a part. */
const MOST_OUTLINED = 300;

let timer: ReturnType<typeof setTimeout> | undefined;
let sent: object | null = null;

function sendCursor(): void {
  timer = undefined;
  const { cursor } = IM;
  // Whoever doesn't move any more has sent the last place.
  if (!cursor || cursor === sent || !isLive()) return;
  sent = cursor;
  const [x, y] = screenToDoc(cursor.x, cursor.y);
  sendCollab({ t: 'cur', ...collabIdentity(), x, y, sel: IM.sel.slice(0, MOST_OUTLINED), ...openPage() });
  // What is dragged shows the way, too.
  timer = setTimeout(sendCursor, IM.drag ? 2 * CURSOR_MS : CURSOR_MS);
}

export function followPointer(): void {
  listen(viewCanvas(), 'pointermove', () => {
    if (!timer && IM.doc) sendCursor();
  });
}

const ARROW = [
  [0, 0],
  [4, 16],
  [8, 10],
  [15, 9],
] as const;
const TAG = { x: 10, y: 14, height: 18, room: 12 };

/** Arrow and name, drawn once for each look that they have had. */
const signs = new Map<string, HTMLCanvasElement>();

function signOf({ name, color }: Peer): HTMLCanvasElement {
  const ratio = devicePixelRatio || 1;
  const key = `${ratio} ${color} ${name}`;
  const known = signs.get(key);
  if (known) return known;
  const font = '600 11px sans-serif';
  const measuring = newCanvas(1, 1).getContext('2d')!;
  measuring.font = font;
  const width = measuring.measureText(name).width + TAG.room;
  const canvas = newCanvas((TAG.x + width) * ratio, (TAG.y + TAG.height) * ratio);
  const context = canvas.getContext('2d')!;
  context.scale(ratio, ratio);
  context.fillStyle = color;
  context.beginPath();
  for (const [x, y] of ARROW) context.lineTo(x, y);
  context.fill();
  context.beginPath();
  context.roundRect(TAG.x, TAG.y, width, TAG.height, TAG.height / 2);
  context.fill();
  context.fillStyle = '#fff';
  context.font = font;
  context.textBaseline = 'middle';
  context.fillText(name, TAG.x + TAG.room / 2, TAG.y + TAG.height / 2 + 0.5);
  signs.set(key, canvas);
  return canvas;
}

function drawPeer(context: CanvasRenderingContext2D, peer: Peer): void {
  const { color, x = 0, y = 0, sel = [] } = peer;
  context.strokeStyle = color;
  context.lineWidth = 2;
  for (const id of sel) {
    const layer = layerById(id);
    if (!layer) continue;
    traceLayer(context, layer);
    context.stroke();
  }
  const sign = signOf(peer);
  const ratio = devicePixelRatio || 1;
  context.drawImage(sign, ...docToScreen([x, y]), sign.width / ratio, sign.height / ratio);
}

/** They have a canvas of their own over the page, so that it needn't be drawn anew whenever one of them moves. */
let canvas: HTMLCanvasElement | undefined;

function addCanvas(): HTMLCanvasElement {
  const added = newCanvas(1, 1);
  added.className = 'impeople';
  viewCanvas().after(added);
  return added;
}

/** Where everything was when they were drawn, as far as a gesture changes it. */
let drawnIn: readonly unknown[] = [];
const places = () => [IM.drag, IM.sel, IM.z, IM.ox, IM.oy];

export function drawPeople(): void {
  const people = IMC.code
    ? peersHere(SHOWN_MS).filter((peer) => peer.x !== undefined && isOnOpenPage(peer))
    : [];
  if (people.length > 0) canvas ??= addCanvas();
  // Somebody may be in another room meanwhile.
  if (!canvas || !viewCanvas().offsetParent) return;
  canvas.hidden = people.length === 0;
  const { width, height } = viewCanvas();
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d')!;
  const ratio = devicePixelRatio || 1;
  context.setTransform(ratio, 0, 0, ratio, 0, 0);
  context.clearRect(0, 0, width, height);
  for (const peer of people) drawPeer(context, peer);
  // An outline around what is dragged moves along.
  const dragged = new Set(IM.drag ? IM.sel : []);
  drawnIn = people.some(({ sel }) => sel?.some((id) => dragged.has(id))) ? [] : places();
}

export const PEERS: Overlay = {
  id: 'peers',
  order: 950,
  draw() {
    if (!IM.drag || places().some((place, i) => place !== drawnIn[i])) drawPeople();
  },
};
