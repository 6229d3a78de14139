/** What the run tells while it goes on, over everything else. It stays when the run has ended. */
import { html, render } from 'lit-html';
import { coverPage, SITE_NAME } from '../shell';
import './panel.css';
import type { SelfTestResult } from './timed-test';

const look = ({ ok }: SelfTestResult) => (ok === undefined ? 'info' : ok ? 'passed' : 'failed');
const SIGNS = { info: '•', passed: '✔', failed: '✘' } as const;

const lineOf = (result: SelfTestResult) =>
  html`<li class=${look(result)}>${SIGNS[look(result)]} ${result.name}${result.detail && ` — ${result.detail}`}</li>`;

/** What this returns shows the lines so far and how the run stands. */
export function openPanel(): (status: string, results: readonly SelfTestResult[]) => void {
  const panel = document.createElement('section');
  panel.id = 'selftest';
  panel.className = 'selftest';
  panel.tabIndex = -1;
  // What is typed meanwhile must reach no editor: its own work may be open there.
  coverPage('selftest', panel);
  panel.focus({ preventScroll: true });
  return (status, results) => {
    const wasAtEnd = panel.scrollTop + panel.clientHeight >= panel.scrollHeight - 1;
    render(
      html`<b>${SITE_NAME} self-test</b> <span role="status">${status}</span><ul>${results.map(lineOf)}</ul>`,
      panel,
    );
    if (wasAtEnd) panel.scrollTop = panel.scrollHeight;
  };
}
