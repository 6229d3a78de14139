/** A page in Firefox, driven by the protocol that it speaks itself. The other browser tests run in Chromium. */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { findFirefox } from '../../scripts/browser.mjs';

interface Answer {
  id?: number;
  type: 'success' | 'error' | 'event';
  result?: unknown;
  message?: string;
}

/** What a script in the page came to. */
interface Evaluated {
  type: 'success' | 'exception';
  result: { value: string };
  exceptionDetails?: { text: string };
}

const ADDRESS = /listening on (ws:\S+)/;

export class FirefoxPage {
  private readonly waiting = new Map<number, (answer: Answer) => void>();
  private context = '';
  private calls = 0;

  private constructor(
    private readonly program: ChildProcess,
    private readonly profile: string,
    private readonly socket: WebSocket,
  ) {
    socket.on('message', (text) => {
      const answer = JSON.parse(String(text)) as Answer;
      if (answer.id === undefined) return;
      this.waiting.get(answer.id)?.(answer);
      this.waiting.delete(answer.id);
    });
  }

  static async open(url: string): Promise<FirefoxPage> {
    const profile = mkdtempSync(join(tmpdir(), 'velmoran-firefox-'));
    const args = ['--headless', '--no-remote', '--profile', profile, '--remote-debugging-port', '0'];
    const program = spawn(findFirefox()!, [...args, 'about:blank'], { stdio: ['ignore', 'ignore', 'pipe'] });
    // A test that takes too long never gets to close it.
    process.once('exit', () => program.kill());
    const address = await new Promise<string>((resolve, reject) => {
      let said = '';
      program.stderr!.on('data', (text) => {
        said += text;
        const found = ADDRESS.exec(said);
        if (found) resolve(found[1]!);
      });
      program.once('close', () => reject(new Error(`Firefox has ended: ${said}`)));
    });
    const socket = new WebSocket(`${address}/session`);
    await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject));
    const page = new FirefoxPage(program, profile, socket);
    await page.call('session.new', { capabilities: {} });
    const { contexts } = (await page.call('browsingContext.getTree', {})) as {
      contexts: { context: string }[];
    };
    page.context = contexts[0]!.context;
    await page.call('browsingContext.navigate', { context: page.context, url, wait: 'complete' });
    return page;
  }

  private async call(method: string, params: object): Promise<unknown> {
    const id = ++this.calls;
    const answer = await new Promise<Answer>((resolve) => {
      this.waiting.set(id, resolve);
      this.socket.send(JSON.stringify({ id, method, params }));
    });
    if (answer.type === 'error') throw new Error(answer.message);
    return answer.result;
  }

  /** Runs a function in the page. It knows only what it is given. */
  async evaluate<A, R>(work: (given: A) => R, given?: A): Promise<Awaited<R>> {
    const expression = `Promise.resolve((${work})(${JSON.stringify(given)})).then(JSON.stringify)`;
    const target = { context: this.context };
    const done = (await this.call('script.evaluate', { expression, target, awaitPromise: true })) as Evaluated;
    if (done.type === 'exception') throw new Error(done.exceptionDetails?.text);
    return JSON.parse(done.result.value ?? 'null') as Awaited<R>;
  }

  async close(): Promise<void> {
    const ended = new Promise((resolve) => this.program.once('close', resolve));
    this.program.kill();
    await ended;
    rmSync(this.profile, { recursive: true, force: true });
  }
}
