/** Takes the singing out of a song. */
import { html } from 'lit-html';
import { startWithSound } from '../../audio/editor';
import { openDialog, pickFiles } from '../../shell';

/** Opens the song, and the vocal remover on it. */
const begin = async (files: File[]) => {
  if (files.length > 0) await startWithSound('vocal', files);
};

export function qtKaraoke(): void {
  const dialog = openDialog({
    title: 'Make a karaoke track',
    width: 440,
    body: html`<p>Choose a song. AI takes the singing out and leaves the music, ready to sing along to.</p>
      <p class="hint">MP3, WAV, M4A, FLAC or a music video. It stays on your device.</p>`,
    takeFiles(files) {
      dialog.close();
      void begin(files);
    },
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Choose a song',
        cls: 'primary',
        async onClick(close) {
          close();
          await begin(await pickFiles());
        },
      },
    ],
  });
}
