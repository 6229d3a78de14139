/** A site server of a test's own, with settings of its own, as a program that can be ended. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';

export interface RunningSite {
  readonly address: string;
  /** Asks the program to end, and waits until it has. */
  end(): Promise<void>;
}

export async function runSite(
  data: string,
  settings: Readonly<Record<string, string>> = {},
): Promise<RunningSite> {
  const program = spawn(
    process.execPath,
    ['--import', 'tsx', 'server/main.ts', '--port', '0', '--data', data],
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
      program.kill('SIGTERM');
      await ended;
    },
  };
}
