/** Brings requests and sockets to a service in the form that it takes. */
import { mkdir } from 'node:fs/promises';
import { type IncomingMessage, type ServerResponse, STATUS_CODES } from 'node:http';
import { join } from 'node:path';
import { type Duplex, Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream as NodeStream } from 'node:stream/web';
import { WebSocketServer } from 'ws';
import type { Service, ServiceContext } from './service';

async function contextOf(service: Service, data: string): Promise<ServiceContext> {
  const folder = join(data, service.folder ?? service.path.replace(/^\/api\//, '').replaceAll('/', '-'));
  await mkdir(folder, { recursive: true });
  return { folder };
}

function requestOf(incoming: IncomingMessage, body?: ReadableStream): Request {
  return new Request(new URL(incoming.url ?? '/', `http://${incoming.headers.host}`), {
    method: incoming.method,
    headers: Object.entries(incoming.headers).flatMap(([name, value]) =>
      value === undefined ? [] : [[name, String(value)] as [string, string]],
    ),
    ...(body ? { body, duplex: 'half' } : {}),
  } as RequestInit);
}

/** What a request brings. It is always read to its end, since a page that still sends takes no answer. */
function limitedBody(incoming: IncomingMessage, limit: number) {
  let size = 0;
  const counted = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, out) {
      size += piece.length;
      if (size <= limit) out.enqueue(piece);
    },
    flush(out) {
      if (size > limit) out.error(new Error('The request is too large.'));
    },
  });
  const stream = (Readable.toWeb(incoming) as unknown as ReadableStream<Uint8Array>).pipeThrough(counted);
  return { stream, isTooLarge: () => size > limit };
}

export async function answerService(
  service: Service,
  incoming: IncomingMessage,
  response: ServerResponse,
  data: string,
): Promise<void> {
  if (Number(incoming.headers['content-length'] ?? 0) > service.limit) {
    response.writeHead(413).end();
    return;
  }
  const hasBody = incoming.method !== 'GET' && incoming.method !== 'HEAD';
  const body = hasBody ? limitedBody(incoming, service.limit) : null;
  const request = requestOf(incoming, body?.stream);
  const outcome = await Promise.resolve(service.answer(request, await contextOf(service, data))).then(
    (answered) => ({ answered }),
    (error: unknown) => ({ error }),
  );
  if (body && !request.bodyUsed) await request.body?.pipeTo(new WritableStream()).catch(() => {});
  if (body?.isTooLarge()) {
    response.writeHead(413).end();
    return;
  }
  if ('error' in outcome) throw outcome.error;
  const { answered } = outcome;
  for (const [name, value] of answered.headers) {
    if (name === 'set-cookie') response.appendHeader(name, value);
    else response.setHeader(name, value);
  }
  response.writeHead(answered.status);
  if (answered.body) await pipeline(Readable.fromWeb(answered.body as NodeStream), response);
  else response.end();
}

export async function connectService(
  service: Service,
  incoming: IncomingMessage,
  socket: Duplex,
  head: Buffer,
  data: string,
): Promise<void> {
  const taken = await service.connect?.(requestOf(incoming), await contextOf(service, data));
  if (typeof taken === 'function') {
    const door = new WebSocketServer({ noServer: true, clientTracking: false, maxPayload: service.limit });
    door.handleUpgrade(incoming, socket, head, (opened) => {
      // A message that breaks the rules ends its socket by itself.
      opened.on('error', () => {});
      taken(opened);
    });
    return;
  }
  const status = taken?.status ?? 404;
  socket.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nConnection: close\r\n\r\n`);
}
