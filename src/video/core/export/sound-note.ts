import { html, nothing } from 'lit-html';
import { once } from '../../../shell';
import { pickVideoAudioCodec } from './codecs';
import { OPUS_IN_MP4 } from './plan';

/** For dialogs that make an MP4 file with sound, before they do: `until(mp4SoundNote(), nothing)`. */
export const mp4SoundNote = once(async () =>
  (await pickVideoAudioCodec())?.mux === 'opus'
    ? html`<p class="note warn">${OPUS_IN_MP4} Computers can.</p>`
    : nothing,
);
