/** The voice changer. */
import './sound.css';
import { html, nothing } from 'lit-html';
import { openAudioExportDialog, type PlanarAudio } from '../../audio/dsp';
import {
  type DialogHandle,
  endStream,
  formatTime,
  icon,
  isCancel,
  openDialog,
  openMicrophone,
  showToast,
  stopOtherPlayers,
  withBusy,
} from '../../shell';
import { type Choice, fileBaseName, qtChips, qtDropZone, qtInfo } from '../frame';
import { openToolSound, QT_SOUND_ACCEPT, secondsOf } from './files';
import { clipPlayer } from './player';
import { recordTake, type SpokenTake } from './recording';
import { qtVoiceRender } from './voice-render';
import { VOICE_PRESETS, type VoiceKey } from './voices';

const PREVIEW_SECONDS = 15;
/**
 * How often the length of a running recording is redrawn.
 */
const CLOCK_MS = 250;

/**
 * `Object.entries` gives its keys as plain strings, hence the cast.
 */
const VOICES = Object.entries(VOICE_PRESETS).map(([key, { label }]) => [key, label]) as Choice<VoiceKey>[];

/**
 * A recording arrives as a file or from the microphone, and both go through `open`, which stores
 * it and starts a preview. Previews cover only the beginning; `save` renders the whole sound. The
 * state is kept outside the dialog, which `show` can open again.
 */
export function qtVoiceChanger(): void {
  let recording: { file: File; sound: PlanarAudio } | null = null;
  let voice: VoiceKey = 'deep';
  let take: SpokenTake | null = null;
  /** The preview that is being made; each new one takes its place. */
  let preview: AbortController | null = null;
  // Which of the two sounds is playing, and so which button reads “Stop”.
  let heard: 'voice' | 'original' | null = null;
  let status = '';
  let dialog: DialogHandle | null = null;
  const player = clipPlayer();

  const draw = () => dialog?.update();
  // Ends the preview being made as well as the sound being played. The status is cleared only if a
  // preview was under way, so the note about its length stays after listening. A playing sound
  // runs its `ended` here, which resets `heard` and draws.
  const stop = () => {
    if (preview) status = '';
    preview?.abort();
    preview = null;
    player.stop();
  };
  const play = (what: 'voice' | 'original', sound: PlanarAudio) => {
    player.play(sound, () => {
      heard = null;
      draw();
    });
    // Has to come after `player.play`, which first ends the last sound, and that sets `heard` to
    // null.
    heard = what;
    draw();
  };
  // Needs a recording. Each call cancels the preview before it and renders anew, so choosing
  // voices quickly plays only the last one.
  const tryVoice = async () => {
    const { sound } = recording!;
    stop();
    preview = new AbortController();
    const { signal } = preview;
    status = 'Making a preview…';
    draw();
    try {
      const { settings } = VOICE_PRESETS[voice];
      const ch = await qtVoiceRender(sound, settings, PREVIEW_SECONDS, { signal });
      // A newer preview or `stop` has taken over, and `preview` and `status` are no longer this
      // call's to change. The same goes for the failure below.
      if (signal.aborted) return;
      preview = null;
      status = secondsOf(sound) > PREVIEW_SECONDS ? `Preview: the first ${PREVIEW_SECONDS} seconds` : '';
      play('voice', { ch, sr: sound.sr });
    } catch {
      if (signal.aborted) return;
      preview = null;
      status = 'Could not make the preview.';
      draw();
    }
  };
  // `subarray` makes views, so no samples are copied, and it stops at the end of a shorter sound.
  // At 48000 samples a second the part is 15 × 48000 = 720000 long.
  const playOriginal = () => {
    const { ch, sr } = recording!.sound;
    stop();
    play('original', { ch: ch.map((channel) => channel.subarray(0, PREVIEW_SECONDS * sr)), sr });
  };

  const open = async (file: File) => {
    const sound = await openToolSound(file);
    // Null has already been explained to the user. The dialog may also have been closed while the
    // file was opening, and then nothing should start to play.
    if (!sound || !dialog) return;
    recording = { file, sound };
    void tryVoice();
  };
  // Waits for the microphone, then for the end of the take, and opens the result like a chosen
  // file. While `take` is set, the button stops the recording instead of starting one.
  const record = async () => {
    const stream = await openMicrophone({
      cleaned: true,
      needs: ['MediaRecorder'],
      refused: 'The microphone is blocked. Allow it in the address bar and try again.',
    });
    if (!stream) return;
    // The dialog was closed while the browser asked.
    if (!dialog) {
      endStream(stream);
      return;
    }
    stopOtherPlayers('voice');
    let clock: ReturnType<typeof setInterval> | undefined;
    let file: File;
    try {
      // Can throw if the browser can't record this stream, so it is inside the `try`: the
      // microphone is let go in that case too.
      take = recordTake(stream);
      clock = setInterval(draw, CLOCK_MS);
      draw();
      // Settles when the button is pressed, the dialog closes or the microphone is unplugged.
      file = await take.file;
    } catch {
      showToast('This browser cannot record audio.', 'warn');
      return;
    } finally {
      // Runs after success and failure alike. `clock` is still undefined if recording never began,
      // which `clearInterval` accepts.
      clearInterval(clock);
      endStream(stream);
      take = null;
      draw();
    }
    // Closing the dialog ends the take too, and its file is then dropped.
    if (dialog) await open(file);
  };
  const forget = () => {
    stop();
    recording = null;
    draw();
  };

  // Takes the recording and the voice's settings before it waits, so the name and the sound belong
  // together. Cancelling leaves the recording as it was, without a message.
  const save = async () => {
    const { file, sound } = recording!;
    stop();
    draw();
    const { label, settings } = VOICE_PRESETS[voice];
    let ch: Float32Array[];
    try {
      ch = await withBusy(
        'Changing the voice',
        ({ progress }, signal) => qtVoiceRender(sound, settings, undefined, { progress, signal }),
        { cancellable: true },
      );
    } catch (error) {
      if (!isCancel(error)) showToast('Something went wrong. Try a shorter recording.', 'warn');
      return;
    }
    const name = `${fileBaseName(file)} (${label.toLowerCase()})`;
    // `back` gets `show`, so the way back from exporting opens this dialog with the same recording
    // and voice.
    await openAudioExportDialog('mp3-192', { ch, sr: sound.sr, name, back: show });
  };

  // The same button starts and stops. `press` needn't stop the other sound, since both starters
  // call `stop` themselves.
  const playButton = (what: typeof heard, id: string, label: string, press: () => void) => {
    const on = heard === what;
    return html`<button class="btn" id=${id} @click=${() => {
      if (on) {
        stop();
        draw();
      } else press();
    }}>${icon(on ? 'stop' : 'play')}${on ? 'Stop' : label}</button>`;
  };
  const input = () => html`
    ${
      take
        ? nothing
        : qtDropZone({
            label: 'Choose a recording',
            sub: 'MP3, WAV, M4A, or a video. Or drop it here.',
            accept: QT_SOUND_ACCEPT,
            take: ([file]) => void open(file!),
          })
    }
    <div class="btnrow"><button class="btn ${take ? 'primary' : ''}" id="qtRec" @click=${() => (take ? take.stop() : void record())}>${
      take
        ? html`${icon('stop')}Stop recording · ${formatTime(take.seconds, 0)}`
        : html`${icon('mic')}Record with the microphone`
    }</button></div>`;
  // Choosing a voice plays it at once, without a press on “Listen”.
  const changer = ({ file, sound }: NonNullable<typeof recording>) => html`
    ${qtInfo(fileBaseName(file), formatTime(secondsOf(sound), 1))}
    ${qtChips('Voice', VOICES, voice, (key) => {
      voice = key;
      void tryVoice();
    })}
    <div class="btnrow qtlisten">${playButton('voice', 'qtPlay', 'Listen', () => void tryVoice())}
      ${playButton('original', 'qtOrig', 'Original', playOriginal)}
      <span class="muted" role="status">${status}</span></div>`;

  // Makes a new dialog around the state that is already there: the changer if there is a
  // recording, and otherwise the ways to get one.
  const show = () => {
    dialog = openDialog({
      title: 'Voice changer',
      sub: 'Make your voice deep, robotic, high like a chipmunk, or sound like a radio, a cave or an alien. Open a recording or record one now.',
      width: 600,
      takeFiles: ([file]) => void open(file!),
      body: () => html`<div class="qt">${recording ? changer(recording) : input()}</div>`,
      buttons: () => [
        ...(recording ? [{ label: 'Another recording', cls: 'left', onClick: forget }] : []),
        { label: 'Close', onClick: (close: () => void) => close() },
        { label: 'Save', cls: 'primary', disabled: !recording, onClick: () => void save() },
      ],
      onClose: () => {
        // Set before the rest, because ending the take or the sound leads to `draw`, and `open`
        // and `record` look at it to see whether they should go on.
        dialog = null;
        take?.stop();
        stop();
      },
    });
  };
  show();
}
