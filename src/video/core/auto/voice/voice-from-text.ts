/** Typed text as speech: in the video at the playhead, or by itself in the audio editor. */
import { encodeWav } from '../../../../audio/dsp';
import { A, scheduleSave, setAudio, updateUI } from '../../../../audio/editor';
import { confirmDialog, formatTime, go, showToast } from '../../../../shell';
import { addCaptions, vPause } from '../../operations';
import { VX } from '../../vx';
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
  const start = VX.time;
  const media = await placeVoice({
    name: 'Voice',
    busy: 'Adding the voice',
    failure: "Couldn't add the voice.",
    start,
    makeFile: (name) => new File([encodeWav([pcm], sr, 16)], `${name}.wav`, { type: 'audio/wav' }),
  });
  if (!media) return;
  if (withCaptions) addCaptions(parts.map((part) => ({ ...part, start: part.start + start })));
  showToast(`Voice added (${formatTime(media.duration, 1)})`);
}

/** Asks before it replaces a clip, and before anything was typed. */
export async function speechForEditor(): Promise<void> {
  if (A.ch && !A.isExample) {
    const text = 'The speech opens in the editor. The clip that is open there now is replaced.';
    if (!(await confirmDialog('Replace the clip in the editor?', text, 'Replace'))) return;
  }
  ttsDialog({
    title: 'Text to speech',
    cta: 'Make the audio',
    onDone({ pcm, sr }) {
      setAudio([pcm], sr, 'Speech');
      A.dirty = true;
      scheduleSave();
      go('audio');
      updateUI();
      showToast('Speech ready. Edit it or press Export to save it.');
    },
  });
}
