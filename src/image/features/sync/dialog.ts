/** Turns sync on and off, and shows the code for other devices. */
import { html } from 'lit-html';
import { type BusyJob, closeDialog, icon, openDialog, showToast, withBusy } from '../../../shell';
import { renderStartScreen, savedDesigns } from '../../core';
import { codeMark, formatSyncCode, makeSyncCode, readTypedCode, setSyncCode, syncCode } from './code';
import { isUnsent } from './entries';
import { type Merged, mergeWithCloud } from './merge';
import { takeOwn } from './pull';
import { FULL } from './push';
import { syncSpace } from './space';

/**
 * Measured on what readTypedCode returns, not on the raw input: 19 characters are refused without
 * a request, 20 go on to the cloud.
 */
const SHORTEST = 20;
const UNREACHABLE = "Couldn't reach that cloud space. Check the code.";
const NO_CLOUD = "Couldn't reach the cloud. Check your connection and try again.";
const UNSENT = "Some designs couldn't be sent yet. They are tried again when you come back to your designs.";

/**
 * The two fields are independent: a `problem` beside `isOn: true` is only a warning, and sync
 * stays on. Where `isOn` is false, `begin` gives a `problem` too.
 */
interface Outcome {
  readonly isOn: boolean;
  readonly problem?: string;
}

/** The code is kept only once the cloud has answered to it. */
async function begin(code: string, unreachable: string, job: BusyJob): Promise<Outcome> {
  try {
    // The list itself is thrown away, since only the answer counts here. Asking before setSyncCode
    // means that a code that fails leaves the kept one untouched.
    await syncSpace(code).list();
  } catch {
    return { isOn: false, problem: unreachable };
  }
  // This has to come before the merge, because mergeWithCloud takes no code and reads the kept one
  // through syncCode().
  if (!setSyncCode(code)) {
    return { isOn: false, problem: "This browser won't keep the code. Try another browser." };
  }
  let sending: Merged['sending'];
  try {
    // It resolves once the lists are compared and the sends are queued, not once they are done.
    // That is why the promises in `sending` are awaited below.
    ({ sending } = await mergeWithCloud());
  } catch {
    // The code is kept by now, so sync counts as on although this first merge failed.
    return { isOn: true, problem: UNSENT };
  }
  let sent = 0;
  const outcomes = await Promise.all(
    sending.map(async (one) => {
      // Three answers are possible: true for sent or nothing to send, false for no room, null for
      // a failure. Without the catch, the first failure would reject Promise.all and the others
      // would no longer be waited for.
      const hadRoom = await one.catch(() => null);
      // With four designs the bar goes 0.25, 0.5, 0.75, 1, in the order in which they finish. With
      // none, this never runs, so nothing is divided by zero.
      job.progress(++sent / sending.length);
      return hadRoom;
    }),
  );
  // A full space outweighs a failed send: [true, null, false] reports FULL, [true, null] reports
  // UNSENT.
  if (outcomes.includes(false)) return { isOn: true, problem: FULL };
  return { isOn: true, problem: outcomes.includes(null) ? UNSENT : undefined };
}

async function turnOn(code: string, unreachable: string): Promise<void> {
  const { isOn, problem } = await withBusy('Syncing your designs', (job) => begin(code, unreachable, job));
  if (isOn) {
    // The offer is closed first. As the code is kept now, imSyncDialog then opens the other
    // dialog, the one that shows it.
    closeDialog();
    await renderStartScreen();
    await imSyncDialog();
  }
  // The dialog would have taken an earlier word away.
  if (problem) showToast(problem, 'warn');
}

async function connect(typed: string): Promise<void> {
  const code = readTypedCode(typed);
  if (code.length < SHORTEST) showToast('That code looks too short. Copy it again from your other device.');
  else await turnOn(code, UNREACHABLE);
}

/** Without the code, nobody could open what never came here: the list tells of what there is. */
async function keepOwn(): Promise<void> {
  // Entries that exist only in the cloud are dropped first. Those left with a newer save there get
  // back the name, size, picture and time of the design stored here.
  await savedDesigns.changeList((entries) => entries.filter(({ cloud }) => !cloud));
  for (const entry of await savedDesigns.list()) if (entry.cloudNewer) await takeOwn(entry);
}

async function turnOff(): Promise<void> {
  // The code goes before the list is tidied: a merge still under way compares syncCode() with the
  // code it began with, and then leaves the list alone instead of adding cloud designs again.
  setSyncCode('');
  await keepOwn().catch(() => {});
  await renderStartScreen();
  showToast('Sync is off on this device. Your designs stay in the cloud and on your other devices.');
}

async function copyCode(box: HTMLElement): Promise<void> {
  try {
    await navigator.clipboard.writeText(box.textContent);
    showToast('Code copied.');
  } catch {
    // Where the clipboard is refused or absent, the code is selected instead, so that it can be
    // copied by hand.
    getSelection()?.selectAllChildren(box);
  }
}

/** Where a line is slow, or something before the server stops large files, some are on their way for long. */
async function whereDesignsAre(): Promise<string> {
  const mark = await codeMark(syncCode());
  // Without a cloud item, isUnsent judges by the notes in the list here, so no request is made. A
  // design synced at 1000 under this code counts once it is saved at 1001.
  const { length } = (await savedDesigns.list().catch(() => [])).filter((entry) => isUnsent(entry, mark));
  if (length === 0) return 'Your designs are saved in your private cloud space.';
  const some = length === 1 ? 'One of your designs is' : `${length} of your designs are`;
  return `${some} still on the way to your private cloud space.`;
}

async function showCode(): Promise<void> {
  const where = await whereDesignsAre();
  // The click handler in the body uses `ov` before this assignment is complete. That works because
  // it runs on a click, after openDialog has returned.
  const { ov } = openDialog({
    title: 'Synced across your devices',
    body: html`<p>${where} On another phone or computer, open Velmoran,
        choose <b>Use on all your devices</b> and enter this code:</p>
      <div class="imcode" id="imCodeTxt">${formatSyncCode(syncCode())}</div>
      <button class="btn" id="imCodeCopy" @click=${() => copyCode(ov.querySelector<HTMLElement>('#imCodeTxt')!)}>
        ${icon('copy')}Copy code</button>
      <p class="hint">Keep it private. Anyone with this code can see and change your designs. Only designs from Image are
        synced.</p>`,
    buttons: [
      {
        label: 'Turn off sync on this device',
        cls: 'left',
        onClick(close) {
          close();
          void turnOff();
        },
      },
      { label: 'Done', cls: 'primary', onClick: (close) => close() },
    ],
  });
}

function offerSync(): void {
  // A function, so that the field is read when the form is submitted, and not before the dialog
  // exists.
  const typed = () => ov.querySelector<HTMLInputElement>('#imCodeIn')!.value;
  const { ov } = openDialog({
    title: 'Use on all your devices',
    body: html`<p>Save your designs to a private cloud space, so they show up on your other phones and computers too. No
        account needed. You get a code to use on your other devices.</p>
      <button class="btn primary" id="imSyncOn" @click=${() => turnOn(makeSyncCode(), NO_CLOUD)}>
        Turn on sync</button>
      <form class="imjoin" @submit=${(event: Event) => {
        event.preventDefault();
        void connect(typed());
      }}>
        <label for="imCodeIn">Already have a code from another device?</label>
        <input id="imCodeIn" type="text" placeholder="xxxx-xxxx-xxxx-xxxx-xxxx-xxxx" autocomplete="off" autocapitalize="none"
          spellcheck="false">
        <button class="btn" id="imCodeJoin">Connect</button>
      </form>`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
  });
}

export async function imSyncDialog(): Promise<void> {
  if (syncCode()) await showCode();
  else offerSync();
}
