/** The program's windows in the browser: what they may open, where they may go, and who may speak to the program. */
import type { Channels } from '../channels';
import { isOurs, navigationWay, popupWay } from '../rules';
import type { Params, RemoteControl } from './cdp';
import { type DrawnMenu, pageScript } from './page-script';

interface Page {
  targetId: string;
  /** The window that the user started with, not one that a page has opened. */
  main: boolean;
  /** The origins of the page's script contexts, by their number. */
  origins: Map<number, string>;
  /** The address that it has asked last to open. When the browser blocks that window, none arrives. */
  asked?: string | undefined;
}

export interface WindowTools {
  channels: Channels;
  menu: DrawnMenu;
  openExternal(address: string): void;
  /** What the main window has opened has no use without it. */
  mainClosed(): void;
  /** Runs a choice from the drawn menu. */
  choose(id: number): void;
}

export class Windows {
  private readonly pages = new Map<string, Page>();
  private readonly binding = `velmoran${crypto.randomUUID().replaceAll('-', '')}`;
  private readonly script: string;
  private mainReady: (session: string) => void = () => {};
  /** The main window's session. */
  readonly main = new Promise<string>((resolve) => {
    this.mainReady = resolve;
  });

  constructor(
    private readonly control: RemoteControl,
    private readonly tools: WindowTools,
  ) {
    this.script = pageScript(this.binding, tools.menu.columns);
    control.on('Target.attachedToTarget', (event) => void this.arrive(event).catch(() => {}));
    control.on('Target.detachedFromTarget', ({ sessionId }) => {
      const page = this.pages.get(sessionId);
      this.pages.delete(sessionId);
      if (page?.main) tools.mainClosed();
    });
    control.on('Page.windowOpen', ({ url }, session) => {
      const opener = this.pages.get(session);
      if (opener) opener.asked = url;
    });
    control.on('Runtime.executionContextCreated', ({ context }, session) => {
      this.pages.get(session)?.origins.set(context.id, context.origin);
    });
    control.on('Runtime.executionContextDestroyed', ({ executionContextId }, session) => {
      this.pages.get(session)?.origins.delete(executionContextId);
    });
    control.on('Runtime.bindingCalled', (event, session) => void this.answer(event, session).catch(() => {}));
    control.on('Fetch.requestPaused', (event, session) => this.navigate(event, session));
  }

  /** Asks over the main page; `null` when no page of ours shows there. */
  async ask(question: unknown): Promise<number | null> {
    const asked = await this.control.send(
      'Runtime.evaluate',
      {
        expression: `globalThis[${JSON.stringify(`${this.binding}Back`)}]?.ask(${JSON.stringify(question)})`,
        awaitPromise: true,
        returnByValue: true,
      },
      await this.main,
    );
    return typeof asked['result']?.value === 'number' ? asked['result'].value : null;
  }

  private async arrive({ sessionId, targetInfo, waitingForDebugger }: Params): Promise<void> {
    const resume = () => this.control.send('Runtime.runIfWaitingForDebugger', {}, sessionId);
    if (targetInfo.type !== 'page') {
      await resume();
      return;
    }
    const first = this.pages.size === 0 && !waitingForDebugger;
    if (!first) {
      const opener = [...this.pages.values()].find(({ targetId }) => targetId === targetInfo.openerId);
      const url = opener?.asked;
      if (opener) opener.asked = undefined;
      // A window that no page has asked for is the browser's own: Ctrl+N, say.
      const way = opener && url !== undefined ? popupWay(url, !opener.main) : 'refuse';
      if (way !== 'inside') {
        // Both at once: closing a window that still waits would freeze the one that opened it.
        resume().catch(() => {});
        this.control.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {});
        if (url !== undefined && way === 'outside') this.tools.openExternal(url);
        return;
      }
    }
    this.pages.set(sessionId, { targetId: targetInfo.targetId, main: first, origins: new Map() });
    const send = (method: string, params?: Params) => this.control.send(method, params, sessionId);
    const ready = [
      send('Page.enable'),
      send('Runtime.enable'),
      send('Runtime.addBinding', { name: this.binding }),
      send('Page.addScriptToEvaluateOnNewDocument', { source: this.script, runImmediately: true }),
    ];
    if (first) ready.push(send('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] }));
    // Together with the others: some answers come only once the page goes on.
    await Promise.all([...ready, resume()]);
    if (first) this.mainReady(sessionId);
  }

  /** The main window stays on the site; other addresses open in the user's browser. */
  private navigate({ requestId, request, frameId }: Params, session: string): void {
    const page = this.pages.get(session);
    const way = frameId === page?.targetId ? navigationWay(request.url) : 'inside';
    const reply =
      way === 'inside'
        ? this.control.send('Fetch.continueRequest', { requestId }, session)
        : this.control.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }, session);
    reply.catch(() => {});
    if (way === 'outside') this.tools.openExternal(request.url);
  }

  private async answer({ name, payload, executionContextId }: Params, session: string): Promise<void> {
    if (name !== this.binding) return;
    if (!isOurs(this.pages.get(session)?.origins.get(executionContextId) ?? '')) return;
    const { id, channel, argument } = JSON.parse(payload) as { id: number; channel: string; argument: unknown };
    let outcome: [error: string | null, result?: unknown];
    try {
      if (channel === 'menu') this.tools.choose(Number(argument));
      else if (!Object.hasOwn(this.tools.channels, channel))
        throw new Error(`There is no channel "${channel}".`);
      const result =
        channel === 'menu' ? undefined : await this.tools.channels[channel as keyof Channels](argument);
      outcome = [null, result];
    } catch (error) {
      outcome = [error instanceof Error ? error.message : String(error)];
    }
    const values = [id, ...outcome].map((value) => JSON.stringify(value) ?? 'undefined').join(',');
    await this.control
      .send(
        'Runtime.evaluate',
        {
          expression: `globalThis[${JSON.stringify(`${this.binding}Back`)}]?.settle(${values})`,
          contextId: executionContextId,
        },
        session,
      )
      .catch(() => {});
  }
}
