/** "Open from a link": a file from elsewhere instead of one from this computer. */
import { html, nothing } from 'lit-html';
import { CLOUD_KEYS, query } from '../../base';
import { withBusy } from '../busy';
import { openDialog } from '../dialog';
import { embeddedHost } from '../embedding';
import { publish } from '../hooks';
import { showToast } from '../toast';
import { downloadLink } from './download';
import { linkToDirect } from './link-check';
import { pickFromDrive, pickFromDropbox } from './pickers';
import { routeFiles } from './targets';

/**
 * Downloads behind a busy overlay, then hands the file to the target. A failed download ends in a
 * toast and is not thrown on.
 */
async function openLink(address: string, target: string): Promise<void> {
  let file: File;
  try {
    file = await withBusy('Downloading', () => downloadLink(address));
  } catch {
    // The cause isn't told apart: a refusal by the site, a lost connection and an HTTP error all
    // end here. Only the advice differs, by whether the app runs embedded.
    showToast(
      embeddedHost
        ? 'Opening links works on the Velmoran website. Here, download the file and open it.'
        : "Couldn't download that link. The site may not allow it. Download the file and open it instead.",
      'warn',
    );
    return;
  }
  // Outside the `try`, so that an error while opening the file isn't reported as a failed
  // download.
  await routeFiles([file], target);
}

/**
 * Asks for a link and opens the file behind it there: "open" (in the audio editor), "insert", "mix", "batch", "video"
 * or "clips".
 */
export function openLinkDialog(target: string): void {
  const { dropboxAppKey, googleApiKey, googleClientId } = CLOUD_KEYS;
  // A picker is offered only when its keys are set. `&&` yields the empty key itself when one is
  // missing, and the filter drops it. Google Drive needs both of its keys.
  const pickers = [
    dropboxAppKey && (['Dropbox', pickFromDropbox] as const),
    googleApiKey && googleClientId && (['Google Drive', pickFromDrive] as const),
  ].filter((picker) => picker !== '');
  // Uses `dialog`, which is declared below. That works because this runs only on a press, when the
  // dialog already exists.
  const open = () => {
    const { address, error } = linkToDirect(query<HTMLInputElement>('#lnUrl', dialog.ov)?.value ?? '');
    // The dialog stays open, so the link can be corrected without pasting it again.
    if (error !== undefined) {
      showToast(error, 'warn');
      return;
    }
    // Closed before the download starts, so the busy overlay lies over the page and not over a
    // finished dialog.
    dialog.close();
    void openLink(address, target);
  };
  const dialog = openDialog({
    title: 'Open from a link',
    width: 480,
    body: html`
      <div class="field"><div class="frow"><label for="lnUrl">Link</label></div>
        <input type="text" id="lnUrl" inputmode="url" placeholder="https://" autocomplete="off" spellcheck="false"></div>
      <p class="note">Direct links to audio or video files, and Dropbox or Google Drive share links.</p>
      ${
        pickers.length > 0
          ? html`<p class="note">Or choose from ${pickers.map(
              ([name, pick]) =>
                html`<button class="btn" @click=${() => {
                  dialog.close();
                  void pick(target);
                }}>${name}</button> `,
            )}</p>`
          : nothing
      }`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      { label: 'Open', cls: 'primary', onClick: open },
    ],
  });
}

export function installLinks(): void {
  publish('__velmoran', { linkToDirect });
}
