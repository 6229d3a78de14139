/**
 * The local site server: the finished site and the services that the editor expects of it. For development,
 * tests and private use on this computer; it sends nothing anywhere.
 */
import { createServer, type Server } from 'node:http';
import { answerService, connectService } from './answer-service';
import { isOwnAddress, isOwnPage } from './own-pages';
import type { Service } from './service';
import { services as siteServices } from './services';
import { staticFiles } from './static-files';

export interface SiteOptions {
  /** The folder with the finished site. */
  site: string;
  /** Where the services keep their data, a folder each. */
  data: string;
  /** 0 takes any free port. */
  port: number;
  /** Others than the site's own, for tests. */
  services?: readonly Service[];
}

const HOST = '127.0.0.1';

export async function startSite({
  site,
  data,
  port,
  services = siteServices,
}: SiteOptions): Promise<{ server: Server; address: string }> {
  const file = staticFiles(site);
  const pathOf = (address = '/') => address.replace(/[?#].*$/s, '');
  const serviceAt = (pathname: string) =>
    services.find(({ path }) => pathname === path || pathname.startsWith(`${path}/`));

  const server = createServer((request, response) => {
    // Threads in WebAssembly need an isolated page; this form leaves sign-in windows their opener.
    response.setHeader('Document-Isolation-Policy', 'isolate-and-credentialless');
    response.setHeader('X-Content-Type-Options', 'nosniff');
    const pathname = pathOf(request.url);
    const service = serviceAt(pathname);
    if (!isOwnAddress(request) || (service && !isOwnPage(request))) {
      response.writeHead(403).end();
      return;
    }
    const work = service ? answerService(service, request, response, data) : file(pathname, request, response);
    work.catch((error: NodeJS.ErrnoException) => {
      // A page that closes while it still reads is no fault.
      if (error.code !== 'ERR_STREAM_PREMATURE_CLOSE') console.error(error);
      if (!response.headersSent) response.writeHead(500);
      response.end();
    });
  });
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    const service = serviceAt(pathOf(request.url));
    if (!service?.connect || !isOwnAddress(request) || !isOwnPage(request)) {
      socket.end(`HTTP/1.1 ${service?.connect ? '403 Forbidden' : '404 Not Found'}\r\n\r\n`);
      return;
    }
    connectService(service, request, socket, head, data).catch((error: unknown) => {
      console.error(error);
      socket.destroy();
    });
  });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, HOST, resolve);
  });
  const bound = server.address();
  return { server, address: `http://${HOST}:${typeof bound === 'object' && bound ? bound.port : port}` };
}
