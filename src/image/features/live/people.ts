/** The others' cursors and selections over the page, and this one's on its way to them. */
import { listen } from '../../../shell';
import { docToScreen, IM, layerById, type Overlay, screenToDoc, traceLayer, viewCanvas } from '../../core';
import { collabIdentity, IMC, isLive, openPage, type Peer, peersHere } from './collab';
import { sendCollab } from './connection';

const CURSOR_MS = 60;
const SHOWN_MS = 15_000;

let timer: ReturnType<typeof setTimeout> | undefined;

function sendCursor(): void {
  const { left, top } = viewCanvas().getBoundingClientRect();
  const [x, y] = screenToDoc(pointer.x - left, pointer.y - top);
  sendCollab({ t: 'cur', ...collabIdentity(), x, y, sel: IM.sel, page: openPage() });
}

const pointer = { x: 0, y: 0 };

/** At most so often, and the last place always. */
export function followPointer(): void {
  listen(viewCanvas(), 'pointermove', ({ clientX, clientY }) => {
    Object.assign(pointer, { x: clientX, y: clientY });
    if (timer || !isLive() || !IM.doc) return;
    sendCursor();
    const sent = { ...pointer };
    timer = setTimeout(() => {
      timer = undefined;
      if (sent.x !== pointer.x || sent.y !== pointer.y) sendCursor();
    }, CURSOR_MS);
  });
}

function drawPeer(context: CanvasRenderingContext2D, { name, color, x = 0, y = 0, sel = [] }: Peer): void {
  context.strokeStyle = color;
  context.fillStyle = color;
  context.lineWidth = 2;
  for (const id of sel) {
    const layer = layerById(id);
    if (!layer) continue;
    traceLayer(context, layer);
    context.stroke();
  }
  context.translate(...docToScreen([x, y]));
  context.beginPath();
  for (const [dx, dy] of [
    [0, 0],
    [4, 16],
    [8, 10],
    [15, 9],
  ] as const) {
    context.lineTo(dx, dy);
  }
  context.fill();
  context.font = '600 11px sans-serif';
  context.beginPath();
  context.roundRect(10, 14, context.measureText(name).width + 12, 18, 9);
  context.fill();
  context.fillStyle = '#fff';
  context.textBaseline = 'middle';
  context.fillText(name, 16, 23.5);
}

export const PEERS: Overlay = {
  id: 'peers',
  order: 950,
  draw(context) {
    if (!IMC.code) return;
    for (const peer of peersHere(SHOWN_MS)) {
      if (peer.x === undefined || peer.page !== openPage()) continue;
      context.save();
      drawPeer(context, peer);
      context.restore();
    }
  },
};
