/** Starting a tool by its id: pressed on the page, picked in the search, or named in an address. */
import { html } from 'lit-html';
import { openDialog } from '../dialog';
import { operation } from '../operation';
import { go } from '../router';
import { showToast } from '../toast';
import { type ToolRunner, toolRunners } from '../tool-runners';
import { UX_TOOLS } from './tool-index';

export const uxRunTool = operation('uxRunTool', (id: string): void => {
  const runner = toolRunners.find(id);
  if (runner) {
    void runner.run();
    return;
  }
  // Ids without a row may still be known to whoever extends the handler of links.
  history.replaceState(
    history.state,
    '',
    `${location.pathname}?tool=${encodeURIComponent(id)}${location.hash}`,
  );
  openToolFromUrl();
});

/** Answers a press on anything that carries a tool's id in `data-tool`. */
export const runQuickTool = operation('runQuickTool', (event: Event): void => {
  const pressed = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-tool]') : null;
  if (!pressed?.dataset['tool']) return;
  event.preventDefault();
  uxRunTool(pressed.dataset['tool']);
});

/**
 * Starts the tool that the address names, once: the query is gone before anything else happens, so that a reload
 * doesn't start it again.
 */
export const openToolFromUrl = operation('openToolFromUrl', (): void => {
  const parameters = new URLSearchParams(location.search);
  const id = parameters.get('tool');
  // The shorts maker answers its own link, which also names a format.
  if (!id || id === 'viral') return;
  history.replaceState(history.state, '', location.pathname + location.hash);
  const runner = toolRunners.find(id);
  const title = UX_TOOLS.find(([known]) => known === id)?.[1];
  if (runner?.link === false) void runner.run(parameters);
  else if (runner) askForPress(runner, title ?? id, parameters);
  else if (title) showToast("That isn't available right now.");
});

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
