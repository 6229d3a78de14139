/** A site server of a test's own, with settings of its own, as a program that can be ended. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:net';

export interface RunningSite {
  readonly address: string;
  /** Asks the program to end, and waits until it has. */
  end(): Promise<void>;
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const address = server.address();
  server.close();
  return typeof address === 'object' ? (address?.port ?? 0) : 0;
}

/**
 * Open to others, so to say: pages can have visitors' addresses of their own, by the header `X-Forwarded-For` of their
 * browser context.
 */
export async function runOpenSite(
  data: string,
  settings: Readonly<Record<string, string>> = {},
): Promise<RunningSite> {
  const port = await freePort();
  return runSite(data, { ...settings, VELMORAN_ADDRESS: `http://127.0.0.1:${port}` }, { port });
}

export async function runSite(
  data: string,
  settings: Readonly<Record<string, string>> = {},
  { port = 0, site = 'dist/site' } = {},
): Promise<RunningSite> {
  const program = spawn(
    process.execPath,
    ['--import', 'tsx', 'server/main.ts', '--port', String(port), '--site', site, '--data', data],
    { env: { ...process.env, ...settings }, stdio: ['ignore', 'pipe', 'inherit'] },
  );
  const ended = once(program, 'exit');
  let said = '';
  const address = await new Promise<string>((resolve, reject) => {
    program.stdout.on('data', (text) => {
      said += text;
      const found = /Velmoran is at (\S+)/.exec(said)?.[1];
      if (found) resolve(found);
    });
    void ended.then(() => reject(new Error('The site has ended.')));
  });
  return {
    address,
    async end() {
      // As it comes from system services: to each program that had a part in the start, and they pass it on.
      for (let i = 0; i < 2; i++) program.kill('SIGTERM');
      await ended;
    },
  };
}
