/** What was shared from this browser. */
import { html, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { ageText, joined, KIND_NAMES, usesText } from './kinds';
import type { Panel } from './panel-state';
import { icon, spinner, sureButton } from './parts';
import { api, forgetUpload, type OwnUpload, Refused, readMine, uploadStatuses } from './service';
import { toast } from './toast';

/**
 * A status that isn't listed here is shown in the service's own word and gets no class of its own.
 */
const BADGES: ReadonlyMap<string, string> = new Map([
  ['pending', 'Hidden after reports'],
  ['live', 'Public'],
  ['rejected', 'Removed'],
  ['gone', 'Removed'],
]);

/**
 * Fills in the statuses after the rows are already visible. A failure is passed over quietly: the
 * statuses stay as they were, and rows without one keep their spinner.
 */
export async function loadStatuses(panel: Panel): Promise<void> {
  const rows = readMine();
  if (rows.length === 0) return;
  try {
    panel.statuses = await uploadStatuses(rows);
    panel.draw();
  } catch {}
}

/** A refusal may come from a service that can't read its records just now, and the token is all that can delete it. */
async function isGone(row: OwnUpload): Promise<boolean> {
  // A row that the answer leaves out gives an empty status, which counts as not gone, so its token
  // is kept.
  const status = (await uploadStatuses([row])).get(row[0])?.status ?? '';
  return status === 'gone' || status === 'rejected';
}

/**
 * Deletes one upload at the service first and only then here. The local row holds the token, so
 * dropping it earlier would leave no way to try again.
 */
async function deleteOwn(panel: Panel, row: OwnUpload, button: HTMLButtonElement): Promise<void> {
  const [id, token] = row;
  button.disabled = true;
  try {
    // The inner catch turns one case into success: the service answers “not allowed” and the
    // status confirms that the item is gone or rejected. Any other error, including a failed
    // status request, goes on to the outer catch.
    await api(`delete/${id}`, { token }).catch(async (error: unknown) => {
      const isRefused = error instanceof Refused && error.code === 'not allowed';
      if (!isRefused || !(await isGone(row))) throw error;
    });
    forgetUpload(id);
    const state = panel.browsing;
    // The browsing list may already hold the item, so it is taken out there too, without loading
    // the list again.
    state.items = state.items.filter((item) => item.id !== id);
    panel.draw();
  } catch {
    // Needed only on failure, since after a success the whole row disappears.
    button.disabled = false;
    toast('Couldn’t delete it. Try again.', 'warn');
  }
}

function uploadRow(panel: Panel, row: OwnUpload): TemplateResult {
  const [id, , title, kind, at] = row;
  const known = panel.statuses.get(id);
  // Before the statuses arrive known is undefined, and these defaults let the row be drawn without
  // a note or a View button.
  const { note = '', status = '', uses = 0 } = known ?? {};
  return html`<li><div><b>${title}</b><small>${joined(KIND_NAMES[kind][0], ageText(at), usesText(uses), note)}</small></div>
    ${known ? html`<span class="st ${BADGES.has(status) ? status : ''}">${BADGES.get(status) ?? status}</span>` : html`<span class="st wait">${spinner}</span>`}
    ${status === 'live' ? html`<button class="btn" @click=${() => panel.show(id)}>View</button>` : html`<span></span>`}
    ${sureButton({
      label: icon('del'),
      sure: 'Delete?',
      classes: 'btn ghost',
      name: `Delete ${title}`,
      run: (button) => deleteOwn(panel, row, button),
    })}</li>`;
}

export function uploadsView(panel: Panel): TemplateResult {
  const rows = readMine();
  if (rows.length === 0) {
    return html`<div class="empty"><h3>You haven’t shared anything yet</h3><p>Things you share from this browser show up here.</p>
      <div class="ways"><button class="btn primary lg" @click=${() => panel.choose('share')}>Share yours</button></div></div>`;
  }
  // Keyed by id, so that after a deletion each remaining row keeps its own elements, such as a
  // button that is disabled while its request runs.
  return html`<ul class="cmmine">${repeat(
    rows,
    ([id]) => id,
    (row) => uploadRow(panel, row),
  )}</ul><p class="hint">Deleting removes it from the community for everyone.</p>`;
}
