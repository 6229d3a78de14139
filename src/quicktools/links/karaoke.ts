/** Takes the singing out of a song. */
import { html } from 'lit-html';
import { openDialog, toolRunners } from '../../shell';

export function qtKaraoke(): void {
  openDialog({
    title: 'Make a karaoke track',
    width: 440,
    body: html`<p>Choose a song. AI takes the singing out and leaves the music, ready to sing along to.</p>
      <p class="hint">MP3, WAV, M4A, FLAC or a music video. It stays on your device.</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Choose a song',
        cls: 'primary',
        onClick(close) {
          close();
          void toolRunners.find('vocal')?.run();
        },
      },
    ],
  });
}
