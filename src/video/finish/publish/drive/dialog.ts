/** The user's projects in Google Drive. */
import { html, nothing } from 'lit-html';
import {
  counted,
  embeddedHost,
  isCancel,
  openDialog,
  SITE_HOST,
  showToast,
  withBusy,
  withProgress,
} from '../../../../shell';
import { mayLeaveVideo, storedProjects, VX } from '../../../core';
import { GD, gdAuth, gdSignOut, onDriveChange, tellDrive, tokenValid, whyNot } from './connection';
import { driveLinks } from './links';
import { gdOpen } from './open';
import { type CloudEntry, gdList, gdSync, syncNow } from './sync';

const NO_CONNECTION = "Couldn't connect to Google Drive.";

function connect(): void {
  openDialog({
    title: 'Sync with Google Drive',
    width: 460,
    body: html`<p class="muted">Keep your video projects in your own Google Drive, so you can carry on from any computer or phone.</p>
      <p class="hint">Velmoran can only see the files it makes in a “Velmoran” folder. Nothing is stored on our servers.</p>`,
    buttons: [
      { label: 'Not now', onClick: (close) => close() },
      {
        label: GD.on ? 'Reconnect' : 'Sign in with Google',
        cls: 'primary',
        // The dialog closes only once the connection stands. After a failure it stays open, so the
        // user can press again.
        async onClick(close) {
          try {
            await gdAuth();
          } catch {
            showToast(NO_CONNECTION, 'warn');
            return;
          }
          close();
          showToast(`Connected to ${GD.email || 'Google Drive'}`);
          // Not awaited, so the list opens while projects are still being saved. The state is
          // "sync" before vCloud begins, which lets an empty list say "Syncing…".
          void syncNow();
          await vCloud();
        },
      },
    ],
  });
}

async function syncAll(): Promise<void> {
  const tell = async (work: () => Promise<number>) => {
    const count = await work();
    // gdSync doesn't touch the state itself, so the badge is told here. When a project fails, the
    // error skips this and the count.
    tellDrive('ok');
    showToast(`${counted(count, 'project')} saved to Drive`);
  };
  try {
    await tell(() =>
      withProgress('Syncing to Google Drive', async (dialog, signal) => {
        const entries = await storedProjects.list();
        let count = 0;
        for (const [i, { id, name }] of entries.entries()) {
          dialog.set(i / entries.length, name);
          // Each project takes an equal share of the bar, whatever its size: with four projects,
          // the third one half sent gives (2 + 0.5) / 4 = 0.625.
          const synced = await gdSync(id, (fraction) => dialog.set((i + fraction) / entries.length), signal);
          // A project that needed no upload may not have noticed a cancel, so the signal is
          // checked before the next one.
          signal.throwIfAborted();
          // Left out of the count are projects that are newer in Drive, and those with nothing to
          // save, such as the empty video.
          if (synced === 'same' || synced === 'saved') count++;
        }
        return count;
      }),
    );
  } catch (error) {
    if (!isCancel(error)) showToast(whyNot(error, "Couldn't sync to Drive."), 'warn');
  }
}

async function open({ fid, name }: CloudEntry): Promise<void> {
  // Asked before anything is downloaded, since opening replaces the video on the page.
  if (!(await mayLeaveVideo())) return;
  try {
    await withProgress('Opening from Google Drive', async (dialog, signal) => {
      dialog.set(0, `Downloading ${name}…`);
      await gdOpen(fid, (fraction) => dialog.set(fraction), signal);
    });
    showToast(`Opened “${VX.pname}” from Drive`);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't open it from Drive.", 'warn');
  }
}

const when = (time: number) =>
  new Date(time).toLocaleString(undefined, {
    day: 'numeric',
    month: 'short',
    hour: 'numeric',
    minute: '2-digit',
  });

export async function vCloud(): Promise<void> {
  if (embeddedHost) {
    showToast(`Drive sync works on ${SITE_HOST}.`);
    return;
  }
  // An expired token leads to the same dialog as no connection. Once connected, that dialog calls
  // this function again, which then goes on to the list.
  if (!GD.on || !tokenValid()) {
    connect();
    return;
  }
  // Null means that Drive couldn't be asked, and an empty list that it has no projects. The body
  // below tells the two apart.
  const look = () => gdList().catch(() => null);
  let files = await withBusy('Looking in your Drive', look, { after: 300 });
  const local = new Set((await storedProjects.list().catch(() => [])).map(({ id }) => id));
  // Closes this dialog before the work opens one of its own. The dialog is declared further down,
  // which is fine because it is read only at the press.
  const after = (work: () => unknown) => () => {
    dialog.close();
    void work();
  };
  const row = (file: CloudEntry) => {
    // A link can outlast its project in this browser, so the project must also be in the local
    // list to count as being here.
    const isHere = Object.entries(driveLinks().projects).some(
      ([pid, { id }]) => id === file.fid && local.has(pid),
    );
    return html`<li><div><b>${file.name}</b><small>${when(file.modified)}${isHere ? ' · also on this device' : ''}</small></div>
      <button class="btn" aria-label="${isHere ? 'Get latest' : 'Open'}: ${file.name}"
        @click=${after(() => open(file))}>${isHere ? 'Get latest' : 'Open'}</button></li>`;
  };
  const signOut = async () => {
    await gdSignOut();
    showToast('Signed out of Google Drive');
  };
  const dialog = openDialog({
    title: 'Google Drive',
    width: 520,
    sub: `Signed in as ${GD.email || 'your Google account'}. Your open project saves to Drive by itself a few seconds after each change.`,
    // A function, so that each update draws the rows from what `files` holds by then.
    body: () => html`<div class="btnrow">
        <button class="btn" id="gcAll" @click=${after(syncAll)}>Sync all projects now</button>
        <button class="btn ghost" id="gcOut" @click=${after(signOut)}>Sign out</button>
      </div>
      <h3>In your Drive</h3>
      ${files?.length ? html`<ul class="pubrows">${files.map(row)}</ul>` : nothing}
      ${files?.length === 0 ? html`<p class="muted">${GD.state === 'sync' ? 'Syncing…' : 'No projects in your Drive yet.'}</p>` : nothing}
      ${files === null ? html`<p class="note warn">Your Drive can't be reached right now.</p>` : nothing}`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
    // The arrow puts off reading stopWatching, which is declared only after the dialog has been
    // made; passing it directly would throw.
    onClose: () => stopWatching(),
  });
  // What is being saved belongs into the list.
  const stopWatching = onDriveChange(async () => {
    // Only "ok" means that a sync has finished. If Drive can't be reached then, the list stays as
    // it was.
    if (GD.state !== 'ok') return;
    files = (await look()) ?? files;
    dialog.update();
  });
}
