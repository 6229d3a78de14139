/** Typed text as speech: in the video at the playhead, or by itself in the audio editor. */
import { encodeWav, type PlanarAudio } from '../../../../audio/dsp';
import { openInEditor } from '../../../../audio/editor';
import { formatTime, showToast } from '../../../../shell';
import { vPause } from '../../operations';
import { VX } from '../../vx';
import { addCaptions } from '../captions/add-captions';
import { placeVoice } from '../place-voice';
import { ttsDialog } from './dialog';
import type { TtsResult } from './make-speech';

export function voiceFromText(): void {
  vPause();
  ttsDialog({
    title: 'Voice from text',
    cta: 'Add to video',
    caps: true,
    onDone: (result, { caps }) => addVoice(result, caps),
  });
}

async function addVoice({ pcm, sr, parts }: TtsResult, withCaptions: boolean): Promise<void> {
  // Read before the wait, so that the sound and its captions get the same start even if the
  // playhead moves while the file is being placed.
  const start = VX.time;
  const media = await placeVoice({
    name: 'Voice',
    busy: 'Adding the voice',
    failure: "Couldn't add the voice.",
    start,
    makeFile: (name) => new File([encodeWav([pcm], sr, 16)], `${name}.wav`, { type: 'audio/wav' }),
  });
  if (!media) return;
  // The parts count their seconds from the beginning of the speech, so each is moved by where that
  // went: with the playhead at 10, a sentence that starts at 0.59 is captioned at 10.59. This
  // comes after the check above, so that no captions are added without a voice.
  if (withCaptions) addCaptions(parts.map((part) => ({ ...part, start: part.start + start })));
  showToast(`Voice added (${formatTime(media.duration, 1)})`);
}

/** The dialog comes after the question, so that nobody types for nothing. */
export async function speechForEditor(): Promise<void> {
  // A function rather than a promise, so that the dialog opens only when `openInEditor` calls it.
  // `onDone` completes the promise, with the one channel wrapped in a list.
  const spoken = () =>
    new Promise<PlanarAudio>((resolve) => {
      ttsDialog({
        title: 'Text to speech',
        cta: 'Make the audio',
        onDone: ({ pcm, sr }) => resolve({ ch: [pcm], sr }),
      });
    });
  if (!(await openInEditor(spoken, 'Speech', 'The speech opens in the editor.'))) return;
  showToast('Speech ready. Edit it or press Export to save it.');
}
