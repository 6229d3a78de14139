/** Speaking to the video while it plays. */
import { html } from 'lit-html';
import { getAudioContext, heardAfter } from '../../../audio/dsp';
import {
  askBeforeClosing,
  type Close,
  clamp,
  embeddedHost,
  endStream,
  formatTime,
  gainToDb,
  microphoneDelay,
  openDialog,
  openMicrophone,
  queryAll,
  showToast,
  waitMs,
} from '../../../shell';
import { vPause } from '../operations';
import { vSeek } from '../playhead';
import { playbackStart, vPlay } from '../preview/playback';
import { vDuration } from '../time';
import { VX } from '../vx';
import { placeVoice } from './place-voice';

const COUNT_MS = 800;
const PIECE_MS = 250;
/** A shorter take was a slip. */
const SHORTEST = 0.3;
/** The level at which the bar is empty. */
const QUIETEST_DB = -50;

/** Shows how loud the microphone is; answers what ends it. */
function showLevel(stream: MediaStream, draw: (part: number) => void): () => void {
  const context = getAudioContext();
  const analyser = new AnalyserNode(context, { fftSize: 512 });
  const source = context.createMediaStreamSource(stream);
  source.connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  let frame = 0;
  const look = () => {
    analyser.getFloatTimeDomainData(samples);
    const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    draw(clamp((gainToDb(peak) - QUIETEST_DB) / -QUIETEST_DB, 0, 1));
    frame = requestAnimationFrame(look);
  };
  look();
  return () => {
    cancelAnimationFrame(frame);
    source.disconnect();
  };
}

interface Take {
  pieces: Blob[];
  recorder: MediaRecorder;
  /** Milliseconds. */
  began: number;
  /** On the audio clock. */
  beganAt: number;
  /** Completes when the recorder has handed over everything. It may also stop by itself, when the device is unplugged. */
  ended: Promise<number>;
}

function beginTake(stream: MediaStream): Take {
  const recorder = new MediaRecorder(stream);
  const pieces: Blob[] = [];
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0) pieces.push(data);
  };
  const ended = new Promise<number>((resolve) => {
    recorder.onstop = () => resolve(performance.now());
  });
  recorder.start(PIECE_MS);
  return { pieces, recorder, began: performance.now(), beganAt: getAudioContext().currentTime, ended };
}

export async function recordVoice(): Promise<void> {
  vPause();
  const stream = await openMicrophone({
    cleaned: true,
    needs: ['MediaRecorder'],
    missing: 'This browser cannot record.',
    refused: embeddedHost
      ? 'The microphone works on the Velmoran website.'
      : 'Allow the microphone to record a voiceover.',
  });
  if (stream) await recordFrom(stream);
}

async function recordFrom(stream: MediaStream): Promise<void> {
  const start = VX.time;
  const hasVideo = vDuration() > 0;
  const shown = { count: '3', level: 0, recording: false };
  let wanted = false;
  let finished = false;
  let take: Take | null = null;
  let playedFrom: number | null = null;
  let stay: Close = () => {};

  const dialog = openDialog({
    title: 'Voiceover',
    width: 420,
    // What was said can't be had again.
    lasting: () => shown.recording,
    body: () => html`<div class="vorec">
      <output id="voCount" class=${shown.recording ? 'rec' : ''} aria-live="assertive">${shown.count}</output>
      <div class="bar" aria-hidden="true"><i id="voLevel"></i></div>
      <p class="muted">${
        shown.recording
          ? 'Recording… press Stop when you are done.'
          : `Recording starts at ${formatTime(start, 1)}.${hasVideo ? " Use headphones so the video sound isn't recorded." : ''}`
      }</p></div>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Stop and add',
        id: 'voStop',
        cls: 'primary',
        onClick(close) {
          wanted = true;
          close();
        },
      },
    ],
    // Whatever closes it, the microphone is let go.
    onClose() {
      finished = true;
    },
  });
  const [bar] = queryAll('#voLevel', dialog.ov);
  // Enter ends the take; it would cancel it otherwise.
  queryAll('#voStop', dialog.ov)[0]?.focus();
  const endLevel = showLevel(stream, (part) => {
    if (bar) bar.style.width = `${100 * part}%`;
  });

  const countDown = async () => {
    for (const count of ['3', '2', '1']) {
      shown.count = count;
      dialog.update();
      await Promise.race([waitMs(COUNT_MS), dialog.closed]);
      if (finished) return;
    }
    // First, so that no word is lost, however long the video takes to begin.
    take = beginTake(stream);
    stay = askBeforeClosing();
    void take.ended.then(() => {
      // The device was unplugged: what was said until then is kept, and nobody goes on speaking into nothing.
      if (finished) return;
      wanted = true;
      dialog.close();
    });
    // At the very end the player would begin anew, far from where the take goes.
    if (hasVideo && start < vDuration() - 0.05) {
      vSeek(start);
      await vPlay().catch(() => {});
      playedFrom = playbackStart();
    }
    if (finished) return;
    shown.count = '●';
    shown.recording = true;
    dialog.update();
  };
  countDown().catch(() => {
    dialog.close();
    showToast('This browser cannot record.', 'warn');
  });
  await dialog.closed;
  const taken = take as Take | null;
  // What was recorded before the video's first sound was heard.
  const early =
    taken && playedFrom !== null
      ? Math.max(0, playedFrom - taken.beganAt + heardAfter() + microphoneDelay(stream))
      : 0;
  if (taken && taken.recorder.state !== 'inactive') taken.recorder.stop();
  vPause();
  const end = await taken?.ended;
  endLevel();
  endStream(stream);
  stay();
  if (!wanted || !taken || !shown.recording || end === undefined) return;
  if ((end - taken.began) / 1000 - early < SHORTEST) return;
  await addTake(taken, start, early);
}

async function addTake({ pieces, recorder }: Take, start: number, early: number): Promise<void> {
  const type = recorder.mimeType || 'audio/webm';
  const extension = type.includes('ogg') ? 'ogg' : type.includes('mp4') ? 'm4a' : 'webm';
  const media = await placeVoice({
    name: 'Voiceover',
    busy: 'Adding voiceover',
    failure: "Couldn't add the recording.",
    start,
    from: early,
    makeFile: (name) => new File(pieces, `${name}.${extension}`, { type }),
  });
  if (media) showToast(`Voiceover added (${formatTime(media.duration - early, 1)})`);
}
