/**
 * The local site server: the finished site and the services that the editor expects of it. For development,
 * tests and private use on this computer; it sends nothing anywhere.
 */
import { mkdir } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';
import type { Service } from './service';
import { services } from './services';
import { staticFiles } from './static-files';

export interface SiteOptions {
  /** The folder with the finished site. */
  site: string;
  /** Where the services keep their data, a folder each. */
  data: string;
  /** 0 takes any free port. */
  port: number;
}

const HOST = '127.0.0.1';

export async function startSite({
  site,
  data,
  port,
}: SiteOptions): Promise<{ server: Server; address: string }> {
  const file = staticFiles(site);
  const server = createServer((request, response) => {
    // Threads in WebAssembly need an isolated page; this form leaves sign-in windows their opener.
    response.setHeader('Document-Isolation-Policy', 'isolate-and-credentialless');
    response.setHeader('X-Content-Type-Options', 'nosniff');
    const pathname = (request.url ?? '/').replace(/[?#].*$/s, '');
    const service = services.find(({ path }) => pathname === path || pathname.startsWith(`${path}/`));
    const work = service ? answer(service, request, response, data) : file(pathname, request, response);
    work.catch((error: NodeJS.ErrnoException) => {
      // A page that closes while it still reads is no fault.
      if (error.code !== 'ERR_STREAM_PREMATURE_CLOSE') console.error(error);
      if (!response.headersSent) response.writeHead(500);
      response.end();
    });
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, HOST, resolve);
  });
  const bound = server.address();
  return { server, address: `http://${HOST}:${typeof bound === 'object' && bound ? bound.port : port}` };
}

async function answer(service: Service, request: IncomingMessage, response: ServerResponse, data: string) {
  const folder = join(data, service.path.replace(/^\/api\//, '').replaceAll('/', '-'));
  await mkdir(folder, { recursive: true });
  const hasBody = request.method !== 'GET' && request.method !== 'HEAD';
  const asked = new Request(new URL(request.url ?? '/', `http://${request.headers.host ?? HOST}`), {
    method: request.method,
    headers: Object.entries(request.headers).flatMap(([name, value]) =>
      value === undefined ? [] : [[name, String(value)] as [string, string]],
    ),
    ...(hasBody ? { body: Readable.toWeb(request) as unknown as BodyInit, duplex: 'half' } : {}),
  } as RequestInit);
  const answered = await service.answer(asked, { folder });
  response.writeHead(answered.status, Object.fromEntries(answered.headers));
  if (answered.body) await pipeline(Readable.fromWeb(answered.body as ReadableStream), response);
  else response.end();
}
