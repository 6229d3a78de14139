/** Brings requests and sockets to a service in the form that it takes. */
import { mkdir } from 'node:fs/promises';
import { type IncomingMessage, type ServerResponse, STATUS_CODES } from 'node:http';
import { join } from 'node:path';
import { type Duplex, Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream as NodeStream } from 'node:stream/web';
import { type WebSocket, WebSocketServer } from 'ws';
import { ownOrigin } from './own-pages';
import { refusal, type Service, type ServiceContext, type ServicePlace } from './service';
import { visitorOf } from './visitors';

/** What the services of one site have in common. */
export interface SiteData {
  readonly folder: string;
  readonly shared: Promise<Omit<ServicePlace, 'folder'>>;
}

/**
 * Gives a service its own folder below the site's data. It may exist already, so this can run for
 * every request. Without a set name, the path gives one: `/api/ai/text` becomes `ai-text`.
 */
export async function placeOf(service: Service, data: SiteData): Promise<ServicePlace> {
  const name = service.folder ?? service.path.replace(/^\/api\//, '').replaceAll('/', '-');
  const folder = join(data.folder, name);
  await mkdir(folder, { recursive: true });
  return { folder, ...(await data.shared) };
}

const contextOf = async (
  service: Service,
  incoming: IncomingMessage,
  data: SiteData,
): Promise<ServiceContext> => ({
  ...(await placeOf(service, data)),
  visitor: visitorOf(incoming),
});

function requestOf(incoming: IncomingMessage, body?: ReadableStream): Request {
  // A stream as body needs `duplex: 'half'`, or `Request` throws.
  return new Request(new URL(incoming.url ?? '/', ownOrigin(incoming)), {
    method: incoming.method,
    headers: Object.entries(incoming.headers).flatMap(([name, value]) =>
      value === undefined ? [] : [[name, String(value)] as [string, string]],
    ),
    ...(body ? { body, duplex: 'half' } : {}),
  } as RequestInit);
}

/** Bytes. Shorter pieces are put together, since each takes a hundred more in memory. */
const LEAST_PIECE = 16_384;

/** What a request brings. It is always read to its end, since a page that still sends takes no answer. */
function limitedBody(incoming: IncomingMessage, limit: number) {
  let size = 0;
  const short = new Uint8Array(LEAST_PIECE);
  let filled = 0;
  const passOn = (out: TransformStreamDefaultController<Uint8Array>) => {
    // `slice` copies, so `short` can be filled again while this piece still waits to be read.
    if (filled > 0) out.enqueue(short.slice(0, filled));
    filled = 0;
  };
  const counted = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, out) {
      size += piece.length;
      // Too much is dropped without an error here, which would stop the reading before the page
      // has sent everything.
      if (size > limit) return;
      // What was gathered goes out first, so the bytes keep their order. With 10,000 waiting, a
      // piece of 8,000 would make 18,000: the 10,000 leave and the 8,000 start anew. A piece above
      // 16,384 is passed on as it is.
      if (filled + piece.length > LEAST_PIECE) passOn(out);
      if (piece.length > LEAST_PIECE) {
        out.enqueue(piece);
        return;
      }
      short.set(piece, filled);
      filled += piece.length;
    },
    flush(out) {
      // Whoever reads the body gets an error, and can't take the part below the limit for the
      // whole.
      if (size > limit) out.error(new Error('The request is too large.'));
      else passOn(out);
    },
  });
  const source = Readable.toWeb(incoming) as unknown as ReadableStream<Uint8Array>;
  // A service that stops reading cancels its stream. `preventCancel` keeps that from the source,
  // which `readRest` can then empty.
  return {
    stream: source.pipeThrough(counted, { preventCancel: true }),
    isTooLarge: () => size > limit,
    /** When somebody has given up reading: the disk may be full. */
    readRest: () => source.pipeTo(new WritableStream()).catch(() => {}),
  };
}

async function send(answer: Response, response: ServerResponse): Promise<void> {
  for (const [name, value] of answer.headers) {
    // Several cookies come as several entries, of which `setHeader` would leave only the last.
    if (name === 'set-cookie') response.appendHeader(name, value);
    else response.setHeader(name, value);
  }
  response.writeHead(answer.status);
  if (answer.body) await pipeline(Readable.fromWeb(answer.body as NodeStream), response);
  else response.end();
}

export async function answerService(
  service: Service,
  incoming: IncomingMessage,
  response: ServerResponse,
  data: SiteData,
): Promise<void> {
  const tooLarge = () => refusal('size', 413, { max: service.limit });
  // Without an announced length, zero passes here and the counted bytes decide later.
  if (Number(incoming.headers['content-length'] ?? 0) > service.limit) return send(tooLarge(), response);
  const hasBody = incoming.method !== 'GET' && incoming.method !== 'HEAD';
  const body = hasBody ? limitedBody(incoming, service.limit) : null;
  const request = requestOf(incoming, body?.stream);
  const context = await contextOf(service, incoming, data);
  // A rejected answer is held as a value, since the rest of the body is read before anything is
  // thrown or sent.
  const outcome = await Promise.resolve(service.answer(request, context)).then(
    (answered) => ({ answered }),
    (error: unknown) => ({ error }),
  );
  // A body that the service left alone still goes through the counter, or its size wouldn't be
  // known.
  if (body && !request.bodyUsed) await request.body?.pipeTo(new WritableStream()).catch(() => {});
  await body?.readRest();
  // Comes before the error: a service that read too much may have failed by just that, and the
  // page should learn the limit.
  if (body?.isTooLarge()) return send(tooLarge(), response);
  if ('error' in outcome) throw outcome.error;
  return send(outcome.answered, response);
}

export async function connectService(
  service: Service,
  incoming: IncomingMessage,
  socket: Duplex,
  head: Buffer,
  data: SiteData,
  opened: (socket: WebSocket) => void,
): Promise<void> {
  const context = await contextOf(service, incoming, data);
  const taken = await service.connect?.(requestOf(incoming), context);
  if (typeof taken === 'function') {
    const door = new WebSocketServer({ noServer: true, clientTracking: false, maxPayload: service.limit });
    const { cookie } = taken;
    // Has to be set before `handleUpgrade`, which writes the headers.
    if (cookie) door.on('headers', (headers) => headers.push(`Set-Cookie: ${cookie}`));
    door.handleUpgrade(incoming, socket, head, (page) => {
      // A message that breaks the rules ends its socket by itself.
      page.on('error', () => {});
      opened(page);
      taken(page);
    });
    return;
  }
  // A refusal passes on its status alone, and a service without `connect` gives 404. The answer is
  // written by hand, as an upgrade brings a bare socket.
  const status = taken?.status ?? 404;
  socket.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\nConnection: close\r\n\r\n`);
}
