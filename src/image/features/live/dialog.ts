/** "Edit together": the link, the own name, and who is here. */
import { html } from 'lit-html';
import { copyField, type DialogButton, fieldRow, icon, linkField, openDialog, showToast } from '../../../shell';
import { openDesign } from '../../core';
import { collabIdentity, isCutOff, NO_CONNECTION, peersHere, renameMe } from './collab';
import { sendHi } from './peers';
import { imShareStart, roomLink, stopSharing } from './share';

async function copyLink(): Promise<void> {
  if (await copyField(document.querySelector<HTMLInputElement>('#imRoomL'))) {
    showToast('Link copied. Send it to anyone you want to edit with.');
  }
}

const nameField = () => {
  // Each letter changes the own name here, but the greeting that tells others goes out on
  // "change", so they don't get every half-typed name.
  const typed = ({ target }: Event) => renameMe((target as HTMLInputElement).value);
  return fieldRow(
    'Your name, shown to others',
    html`<input id="imMeName" maxlength="30" autocomplete="off" .value=${collabIdentity().name} @input=${typed} @change=${sendHi}>`,
    'imMeName',
  );
};

/**
 * Without a room it offers to get a link, and with one it shows the link. After a successful start
 * it calls itself again, so that the second dialog follows the first.
 */
export function shareDialog(): void {
  const room = openDesign()?.room;
  if (!room) {
    const start: DialogButton = {
      label: 'Get a link',
      cls: 'primary',
      async onClick(close) {
        // The dialog is closed before the wait for the room. When the start fails, it doesn't come
        // back by itself.
        close();
        if (await imShareStart()) shareDialog();
      },
    };
    openDialog({
      title: 'Edit together',
      width: 500,
      sub: "Get a link to send to friends or your team. Everyone who opens it can edit this design at the same time, see each other's cursors and leave comments. No accounts needed.",
      body: nameField(),
      buttons: [{ label: 'Cancel', onClick: (close) => close() }, start],
    });
    return;
  }
  // These are the others heard of in the last 30 seconds, counted once as the dialog opens. The
  // own person is added below: two others make "3 people here now."
  const others = peersHere().length;
  const company = others > 0 ? `${others + 1} people here now.` : 'Only you are here right now.';
  // Being cut off goes first, since the number of people says little while nothing can be heard of
  // them.
  const here = isCutOff() ? NO_CONNECTION : company;
  openDialog({
    title: 'Edit together',
    width: 500,
    sub: "Anyone with this link can open this design and edit it with you, live. You'll see each other's cursors and changes as they happen.",
    body: html`<div class="imlink">${linkField('imRoomL', roomLink(room))}
        <button class="btn primary" id="imRoomCopy" @click=${copyLink}>${icon('copy')}Copy link</button></div>
      ${nameField()}<p class="hint">${here} Use Comments to leave notes on the page.</p>`,
    buttons: [
      {
        label: 'Stop sharing',
        cls: 'left',
        onClick(close) {
          close();
          stopSharing();
        },
      },
      { label: 'Done', cls: 'primary', onClick: (close) => close() },
    ],
  });
}
