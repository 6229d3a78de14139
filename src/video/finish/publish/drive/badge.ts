/** Beside the project's name: whether it lies in Drive as it is now. */
import { html, render } from 'lit-html';
import { icon, query, showToast } from '../../../../shell';
import { GD, gdAuth, onDriveChange, type SyncState, tokenValid } from './connection';
import { syncNow } from './sync';

const LABELS: Readonly<Record<SyncState, string>> = {
  auth: 'Reconnect Drive',
  sync: 'Syncing…',
  ok: 'Saved to Drive',
  pending: 'Saving…',
  err: 'Sync failed, retry',
  '': 'Drive',
};

let badge: HTMLButtonElement | null = null;

/**
 * A token that is still valid is used again, so Google is asked only when it is missing or about
 * to expire. What fails in the sync itself shows as the badge's state, since syncNow catches it.
 */
async function press(): Promise<void> {
  try {
    await gdAuth();
  } catch {
    showToast("Couldn't connect to Google Drive.", 'warn');
    return;
  }
  await syncNow();
}

export function showDriveBadge(): void {
  if (!GD.on) {
    badge?.remove();
    return;
  }
  if (!badge) {
    badge = document.createElement('button');
    badge.id = 'gdBadge';
    badge.className = 'btn ghost';
    badge.addEventListener('click', () => void press());
  }
  // Without a valid token the last state says little: even after "ok", the badge offers to
  // reconnect.
  const state = tokenValid() ? GD.state : 'auth';
  badge.title = GD.email ? `Google Drive: ${GD.email}` : 'Google Drive';
  badge.dataset['state'] = state;
  const label = LABELS[state];
  badge.setAttribute('aria-label', label);
  render(html`${icon(state === 'ok' ? 'check' : 'globe')}<span class="lbl">${label}</span>`, badge);
  // The badge moves only when it isn't right behind the name already, as after the name was drawn
  // anew.
  const name = query('#vProjName');
  if (name?.nextElementSibling !== badge) name?.after(badge);
}

// From here on each tellDrive draws the badge again, also when only the token was lost.
onDriveChange(showDriveBadge);
