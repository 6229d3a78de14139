/** Shows the older versions of the open design, and goes back to one. */
import { html } from 'lit-html';
import { nextFrame, openDialog, showToast } from '../../../shell';
import {
  drawnBitmaps,
  fitView,
  IM,
  IMB,
  imSaveNow,
  pushDesignUndo,
  readDesign,
  restoreDesignSnapshot,
  toastWithUndo,
} from '../../core';
import { type DesignVersionSnapshot, imSnapshotVersion, readVersions } from './versions';

const timeOf = ({ t }: DesignVersionSnapshot) =>
  new Date(t).toLocaleString(undefined, { day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' });

async function goBackTo(version: DesignVersionSnapshot): Promise<void> {
  // Kept from before the first wait, since another design may be opened meanwhile and must not be
  // overwritten.
  const { pid } = IM;
  // Others may have gone on with the design since the versions were shown.
  await imSnapshotVersion(true).catch(() => {});
  if (!IM.doc || IM.pid !== pid) return;
  // Versions are stored without their room, so it is taken from the open design, as is the current
  // page.
  const { cur, room } = IM.doc;
  // On the page that is looked at now, if that version has it.
  const doc = readDesign({ ...JSON.parse(version.doc), cur, room });
  // This must come before the restore, so that undo leads back to the state being replaced.
  pushDesignUndo();
  IM.sel = [];
  restoreDesignSnapshot(JSON.stringify(doc));
  // One drawn bitmap that is absent from IMB is enough to change the message; the version is
  // restored all the same.
  const isWhole = [...drawnBitmaps(doc)].every((id) => IMB.has(id));
  toastWithUndo(
    isWhole
      ? `Went back to the version from ${timeOf(version)}.`
      : 'Went back to that version. Some pictures from it were no longer saved.',
  );
  await nextFrame();
  fitView();
}

export async function imHistoryDialog(): Promise<void> {
  const { pid } = IM;
  if (!pid) return;
  let versions: readonly DesignVersionSnapshot[];
  /** The store may have no room for how the design is at this moment. */
  let hasNow: boolean;
  try {
    await imSaveNow();
    // This also succeeds when the newest version already equals the design and nothing is added.
    // Either way, the first entry read below is the present state.
    hasNow = await imSnapshotVersion(true).then(
      () => true,
      () => false,
    );
    versions = await readVersions(pid);
  } catch {
    showToast("Couldn't read the older versions. Reload the page to try again.", 'warn');
    return;
  }
  if (IM.pid !== pid) return;
  const card = (version: DesignVersionSnapshot, index: number) => {
    // If the snapshot failed, the first entry is a real older version, so it shows its time and
    // can be chosen.
    const isNow = hasNow && index === 0;
    const choose = () => {
      // `close` is declared further down, which works because this runs only on a click, after
      // openDialog has returned.
      close();
      if (!isNow) void goBackTo(version).catch(() => showToast("Couldn't open that version.", 'warn'));
    };
    return html`<button class="imopen" data-ver=${index} @click=${choose}>
      <span class="impic">${version.thumb ? html`<img src=${version.thumb} alt="" draggable="false">` : ''}</span>
      <b>${isNow ? 'Now' : timeOf(version)}</b></button>`;
  };
  // The present state doesn't count as older: one version gives 1 > 1, so no grid, but with a
  // failed snapshot 1 > 0 shows it.
  const isAnyOlder = versions.length > Number(hasNow);
  const { close } = openDialog({
    title: 'Version history',
    width: 620,
    sub: isAnyOlder
      ? 'A version is kept every few minutes while you work. Pick one to go back to it. You can undo that too.'
      : 'Versions appear here as you work on this design. One is kept every few minutes.',
    body: isAnyOlder ? html`<div class="iddgrid">${versions.map(card)}</div>` : '',
    buttons: [{ label: 'Close', onClick: (end) => end() }],
  });
}
