/**
 * The site server: the finished site and the services that the editor expects of it. It listens to this computer
 * alone. Whoever opens a site to others sets its address, and has a program in front that does https.
 */
import { access, constants, mkdir } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import { join } from 'node:path';
import type { WebSocket } from 'ws';
import { Accounts } from './account-store';
import { answerService, connectService, placeOf } from './answer-service';
import { isDiskFull, report } from './log';
import { isFollowed, isOwnAddress, isOwnPage } from './own-pages';
import type { Service } from './service';
import { siteServices } from './services';
import { checkSettings, googleAccounts, WrongSetting } from './settings';
import { Space } from './space';
import { plainPath, staticFiles } from './static-files';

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

export interface Site {
  server: Server;
  address: string;
  /** Ends it without losing anything: completes when all that was confirmed is on the disk. */
  end(): Promise<void>;
}

const HOST = '127.0.0.1';
const TIMES = {
  /** A clip of a gigabyte takes long over a slow line. */
  requestTimeout: 3_600_000,
  /** The program in front has to be the one that ends idle connections, or it sends requests into closed ones. */
  keepAliveTimeout: 150_000,
};
const JSON_TYPE = { 'Content-Type': 'application/json' };
/** So long requests may still take when the server is to end; system services are given little more. */
const LAST_ANSWERS_MS = 5000;
/** What tells a page that the server ends: it comes back by itself. */
const GOING_AWAY = 1001;
/** Pages on which one press gives something away. No other website may show them in a frame, under a picture say. */
const UNFRAMED = /^[\\/](?:desktop-signin|community-review)\b/i;

/** System services, npm and the program that reads TypeScript each pass on the same request, a moment apart. */
const SAME_REQUEST_MS = 1000;

/** Ends the site when the system asks for that, and the program after it. Asked twice, it ends at once. */
export function endWithProgram(site: Site): void {
  let askedAt = 0;
  const end = () => {
    if (askedAt === 0) {
      askedAt = Date.now();
      void site.end().finally(() => process.exit(0));
    } else if (Date.now() - askedAt > SAME_REQUEST_MS) process.exit(1);
  };
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, end);
}

async function sharedIn(folder: string) {
  try {
    await mkdir(folder, { recursive: true });
    await access(folder, constants.W_OK);
  } catch {
    throw new WrongSetting(
      `The data folder "${folder}" can't be written to. Give it to the user who runs this server.`,
    );
  }
  const space = await Space.in(folder);
  const accounts = googleAccounts().clientId ? await Accounts.in(join(folder, 'account')) : null;
  return { space, accounts };
}

export async function startSite({
  site,
  data: folder,
  port,
  services = siteServices(),
}: SiteOptions): Promise<Site> {
  checkSettings();
  const file = staticFiles(site);
  const pathOf = (address = '/') => address.replace(/[?#].*$/s, '');
  const serviceAt = (pathname: string) =>
    services.find(({ path }) => pathname === path || pathname.startsWith(`${path}/`));
  const work = new Set<Promise<unknown>>();
  const sockets = new Set<WebSocket>();
  let isEnding = false;
  const track = (answering: Promise<void>) => {
    work.add(answering);
    void answering.catch(() => {}).finally(() => work.delete(answering));
    return answering;
  };

  /** Some read thousands of files first: who asks them meanwhile waits. */
  const started = async (service: Service) => starts.get(service);

  const server = createServer(TIMES, (request, response) => {
    // Threads in WebAssembly need an isolated page; this form leaves sign-in windows their opener.
    response.setHeader('Document-Isolation-Policy', 'isolate-and-credentialless');
    response.setHeader('X-Content-Type-Options', 'nosniff');
    const pathname = pathOf(request.url);
    if (UNFRAMED.test(plainPath(pathname) ?? ''))
      response.setHeader('Content-Security-Policy', "frame-ancestors 'none'");
    const service = serviceAt(pathname);
    const mayAsk = !service || isOwnPage(request) || (service.linked && isFollowed(request));
    if (isEnding || !isOwnAddress(request) || !mayAsk) {
      response.writeHead(isEnding ? 503 : 403).end();
      return;
    }
    const answering = service
      ? track(started(service).then(() => answerService(service, request, response, data)))
      : file(pathname, request, response);
    answering.catch((error: NodeJS.ErrnoException) => {
      // A page that closes while it still sends or reads is no fault.
      if (request.complete && error.code !== 'ERR_STREAM_PREMATURE_CLOSE') report(error);
      if (response.headersSent) response.destroy();
      else if (isDiskFull(error)) response.writeHead(507, JSON_TYPE).end('{"error":"full"}');
      else response.writeHead(500).end();
    });
  });
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    const service = serviceAt(pathOf(request.url));
    if (isEnding || !service?.connect || !isOwnAddress(request) || !isOwnPage(request)) {
      socket.end(`HTTP/1.1 ${service?.connect ? '403 Forbidden' : '404 Not Found'}\r\n\r\n`);
      return;
    }
    const opened = (page: WebSocket) => {
      sockets.add(page);
      page.on('close', () => sockets.delete(page));
    };
    started(service)
      .then(() => connectService(service, request, socket, head, data, opened))
      .catch((error: unknown) => {
        report(error);
        socket.destroy();
      });
  });
  const listening = new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, HOST, resolve);
  });
  // Only once it has the port: else another server may be at work in that folder.
  const data = { folder, shared: listening.then(() => sharedIn(folder)) };
  const starts = new Map(
    services.map((service) => [
      service,
      data.shared.then(async () => service.start?.(await placeOf(service, data))),
    ]),
  );
  await Promise.all([listening, data.shared, ...starts.values()]);
  const bound = server.address();

  return {
    server,
    address: `http://${HOST}:${typeof bound === 'object' && bound ? bound.port : port}`,
    async end() {
      isEnding = true;
      const closed = new Promise((resolve) => server.close(resolve));
      for (const page of sockets) {
        page.removeAllListeners('message');
        page.close(GOING_AWAY);
      }
      await Promise.race([
        Promise.allSettled(work),
        new Promise((resolve) => setTimeout(resolve, LAST_ANSWERS_MS).unref()),
      ]);
      await Promise.allSettled(services.map(async (service) => service.end?.(await placeOf(service, data))));
      for (const page of sockets) page.terminate();
      server.closeAllConnections();
      await closed;
    },
  };
}
