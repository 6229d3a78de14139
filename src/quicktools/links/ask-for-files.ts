/** The dialog of links whose work begins with files. */
import type { TemplateResult } from 'lit-html';
import { openDialog, pickFiles } from '../../shell';

interface Question {
  title: string;
  width: number;
  body: string | TemplateResult;
  /** On the button: "Choose a song". */
  choose: string;
  /** What can be picked; all media when absent. */
  picks?: Parameters<typeof pickFiles>[0];
  take(files: File[]): Promise<void>;
}

/** Files are picked, or dropped on the window. The dialog has closed when they are taken. */
export function askForFiles({ choose, picks, take, ...spec }: Question): void {
  const dialog = openDialog({
    ...spec,
    takeFiles(files) {
      dialog.close();
      void take(files);
    },
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: choose,
        cls: 'primary',
        async onClick(close) {
          close();
          const files = await pickFiles(picks);
          if (files.length > 0) await take(files);
        },
      },
    ],
  });
}
