/** Files chosen in Dropbox or Google Drive, by the windows that these companies offer. */

import { CLOUD_KEYS, DRIVE_SCOPE, Failure } from '../../base';
import { withBusy } from '../busy';
import { loadScript } from '../load-script';
import { showToast } from '../toast';
import { downloadLink } from './download';
import { googleToken, loadGoogleSignIn } from './google';
import { driveFile } from './link-check';
import { routeFiles, targetFor } from './targets';

/**
 * Of what the foreign scripts offer, these types describe just the parts that are used here.
 */
interface DropboxFile {
  name: string;
  link: string;
}

interface Dropbox {
  choose(options: {
    linkType: 'direct';
    multiselect: boolean;
    extensions: string[];
    success(files: DropboxFile[]): void;
  }): void;
}

interface PickedDocument {
  id: string;
  name: string;
}

interface PickerBuilder {
  addView(view: object): PickerBuilder;
  setOAuthToken(token: string): PickerBuilder;
  setDeveloperKey(key: string): PickerBuilder;
  enableFeature(feature: string): PickerBuilder;
  setCallback(callback: (answer: { action: string; docs?: PickedDocument[] }) => void): PickerBuilder;
  build(): { setVisible(visible: boolean): void };
}

interface Google {
  picker: {
    Action: { PICKED: string };
    Feature: { MULTISELECT_ENABLED: string };
    ViewId: { DOCS: string };
    DocsView: new (id: string) => { setMimeTypes(types: string): object };
    PickerBuilder: new () => PickerBuilder;
  };
}

/**
 * All are optional, because they exist only once the scripts have run. A script can load and still
 * not set them, so each is checked before use.
 */
const page = globalThis as unknown as {
  Dropbox?: Dropbox;
  google?: Google;
  gapi?: { load(module: string, options: { callback(): void; onerror(): void }): void };
};

/** Nothing goes anywhere unless all files are there. */
async function downloadAll(target: string, company: string, downloads: (() => Promise<File>)[]): Promise<void> {
  let files: File[];
  try {
    files = await withBusy('Downloading', async () => {
      const there: File[] = [];
      // One after another, in the order of choice. The first failure leaves the loop, so the files
      // already fetched are dropped and nothing is routed.
      for (const download of downloads) there.push(await download());
      return there;
    });
  } catch {
    showToast(`Couldn't download from ${company}.`, 'warn');
    return;
  }
  // Reached only with a complete list, and outside the `try`, so that trouble in the target isn't
  // blamed on the download.
  await routeFiles(files, target);
}

/**
 * An unknown target counts as "open", just as it does when the files are routed, so picker and
 * target agree on the number of files.
 */
const takesSeveral = (target: string) => targetFor(target)?.multiple ?? false;

export async function pickFromDropbox(target: string): Promise<void> {
  try {
    // Dropbox's script reads its app key from the element that loads it, so the attributes must be
    // set before it runs.
    await loadScript('https://www.dropbox.com/static/api/2/dropins.js', {
      id: 'dropboxjs',
      'data-app-key': CLOUD_KEYS.dropboxAppKey,
    });
    if (!page.Dropbox) throw new Failure('network');
    page.Dropbox.choose({
      linkType: 'direct',
      multiselect: takesSeveral(target),
      extensions: ['audio', 'video'],
      // Runs long after this function has returned, so the `catch` below doesn't cover it.
      // `downloadAll` reports its own failures.
      success: (files) =>
        void downloadAll(
          target,
          'Dropbox',
          files.map(
            ({ link, name }) =>
              () =>
                downloadLink(link, name),
          ),
        ),
    });
  } catch {
    showToast("Dropbox couldn't load.", 'warn');
  }
}

const SOUND_AND_VIDEO =
  'audio/mpeg,audio/mp3,audio/wav,audio/x-wav,audio/mp4,audio/x-m4a,audio/aac,audio/ogg,audio/flac,audio/webm,video/mp4,video/quicktime,video/webm';

export async function pickFromDrive(target: string): Promise<void> {
  try {
    // Both scripts are independent and load side by side. Either failure ends in the toast below.
    await Promise.all([loadScript('https://apis.google.com/js/api.js'), loadGoogleSignIn()]);
    // Turns the callbacks of `gapi.load` into a promise. A throw in here rejects it like any other
    // failure.
    await new Promise<void>((resolve, reject) => {
      if (!page.gapi) throw new Failure('network');
      page.gapi.load('picker', { callback: resolve, onerror: () => reject(new Failure('network')) });
    });
    // Read only now, since `picker` isn't there before its module has loaded.
    const { google } = page;
    if (!google) throw new Failure('network');
    // Asked for after everything else is ready, so nobody signs in for a picker that can't open. A
    // refused sign-in lands in the `catch` as well.
    const { token } = await googleToken({ scope: DRIVE_SCOPE });
    const { picker } = google;
    const builder = new picker.PickerBuilder()
      .addView(new picker.DocsView(picker.ViewId.DOCS).setMimeTypes(SOUND_AND_VIDEO))
      .setOAuthToken(token)
      .setDeveloperKey(CLOUD_KEYS.googleApiKey)
      .setCallback(({ action, docs = [] }) => {
        // The picker calls this for other events too, such as being cancelled, and those bring no
        // files.
        if (action !== picker.Action.PICKED) return;
        // The files may be private, so the user's token goes along in a header. `linkToDirect`
        // puts the API key in the address instead, which does for shared files.
        const headers = { Authorization: `Bearer ${token}` };
        // Functions rather than promises: each download must start inside the busy job, in its
        // turn, and not all at once here.
        const downloads = docs.map(
          ({ id, name }) =>
            () =>
              downloadLink(`${driveFile(id)}?alt=media`, name, headers),
        );
        void downloadAll(target, 'Google Drive', downloads);
      });
    // Left off for a target that takes one file, so the picker itself keeps the choice to one.
    if (takesSeveral(target)) builder.enableFeature(picker.Feature.MULTISELECT_ENABLED);
    builder.build().setVisible(true);
  } catch {
    showToast("Google Drive couldn't load.", 'warn');
  }
}
