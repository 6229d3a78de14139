/** Takes the singing out of a song. */
import { html } from 'lit-html';
import { startWithSound } from '../../audio/editor';
import { askForFiles } from './ask-for-files';

export function qtKaraoke(): void {
  askForFiles({
    title: 'Make a karaoke track',
    width: 440,
    body: html`<p>Choose a song. AI takes the singing out and leaves the music, ready to sing along to.</p>
      <p class="hint">MP3, WAV, M4A, FLAC or a music video. It stays on your device.</p>`,
    choose: 'Choose a song',
    // `askForFiles` has closed its dialog before this runs. No `picks` is given, so a music video
    // can be chosen as well as a song.
    take: (files) => startWithSound('vocal', files),
  });
}
