/** Starting a tool by its id: pressed on the page, picked in the search, or named in an address. */
import { html } from 'lit-html';
import { openDialog } from '../dialog';
import { operation } from '../operation';
import { go } from '../router';
import { showToast } from '../toast';
import { type ToolRunner, toolRunners } from '../tool-runners';
import { TOOLS } from './tool-index';

export function uxRunTool(id: string): void {
  const runner = toolRunners.find(id);
  // Ids without a row may still be known to whoever extends the handler of links.
  if (runner) void runner.run();
  else openToolFromUrl(new URLSearchParams({ tool: id }));
}

/** Answers a press on anything that carries a tool's id in `data-tool`. */
export function runQuickTool(event: Event): void {
  const pressed = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-tool]') : null;
  if (!pressed?.dataset['tool']) return;
  event.preventDefault();
  uxRunTool(pressed.dataset['tool']);
}

/**
 * Starts what a link asks for. Rooms extend it for links of their own: they call `takeFromAddress` first, and hand on what
 * isn't theirs. All that a link says comes as `target`, the parameters of its address, so that nothing has to be kept for a
 * tool that opens later, or never.
 */
export const openToolFromUrl = operation('openToolFromUrl', (target: URLSearchParams): void => {
  const id = target.get('tool');
  if (!id) return;
  takeFromAddress(target);
  const runner = toolRunners.find(id);
  const title = TOOLS.find((tool) => tool.id === id)?.title;
  if (runner?.link === false) void runner.run(target);
  else if (runner) askForPress(runner, title ?? id, target);
  else if (title) showToast("That isn't available right now.");
});

/** A link is followed once: what it says leaves the address, so that a reload doesn't start it again. */
export function takeFromAddress(target: URLSearchParams): void {
  const left = new URLSearchParams(location.search);
  for (const [key, value] of target) if (left.get(key) === value) left.delete(key);
  const query = left.size > 0 ? `?${left}` : '';
  history.replaceState(history.state, '', location.pathname + query + location.hash);
}

/** A file picker, the microphone and the screen open only after a press. */
function askForPress(runner: ToolRunner, title: string, parameters: URLSearchParams): void {
  const texts = runner.link || {};
  if (texts.view) go(texts.view);
  openDialog({
    title: texts.title ?? title,
    width: 420,
    body: html`<p>${texts.body ?? 'Choose a file to start. It stays on your device.'}</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: texts.button ?? 'Choose a file',
        cls: 'primary',
        onClick: (close) => {
          close();
          void runner.run(parameters);
        },
      },
    ],
  });
}
