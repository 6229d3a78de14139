/** A long render isn't lost because the connection breaks or a sign-in ends: the work waits for a press. */
import { html } from 'lit-html';
import {
  cancelled,
  failureCode,
  openDialog,
  type ProgressModal,
  showToast,
  withProgress,
} from '../../../shell';

function mayGoOn(title: string, text: string, label: string, before: () => Promise<unknown>): Promise<boolean> {
  return new Promise((resolve) => {
    let answer = false;
    openDialog({
      title,
      width: 420,
      // A press beside it mustn't cost the finished video.
      lasting: true,
      body: html`<p class="muted">${text}</p>`,
      buttons: [
        { label: 'Cancel', onClick: (close) => close() },
        {
          label,
          cls: 'primary',
          async onClick(close, _, button) {
            button.disabled = true;
            try {
              await before();
              answer = true;
              close();
            } catch {
              button.disabled = false;
              showToast("That didn't work. Try again.", 'warn');
            }
          },
        },
      ],
      onClose: () => resolve(answer),
    });
  });
}

/**
 * Runs work under the progress dialog, again each time that the user wants to go on. It keeps what is done already, and
 * fails with "auth" or "network" when it can't go on by itself.
 */
export async function withSecondChance<T>(
  title: string,
  work: (dialog: Omit<ProgressModal, 'close'>, signal: AbortSignal) => Promise<T>,
  signIn: () => Promise<unknown>,
): Promise<T> {
  for (;;) {
    try {
      return await withProgress(title, work);
    } catch (error) {
      const code = failureCode(error);
      const goesOn =
        code === 'auth'
          ? mayGoOn(
              'Your sign-in ran out',
              'Nothing is lost: the finished video waits here. Sign in again and it goes on.',
              'Sign in and go on',
              signIn,
            )
          : code === 'network' &&
            mayGoOn(
              'The connection is gone',
              'Nothing is lost: the finished video waits here. Go on once you are online again.',
              'Go on',
              async () => {},
            );
      if (goesOn === false) throw error;
      if (!(await goesOn)) throw cancelled();
    }
  }
}
