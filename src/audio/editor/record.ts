/** Recording the microphone into the clip. */
import {
  askBeforeClosing,
  byId,
  endStream,
  formatTime,
  openMicrophone,
  saveBlob,
  setButtonIcon,
  showToast,
  withBusy,
} from '../../shell';
import { decodeAudioFile, getAudioContext, type PlanarAudio } from '../dsp';
import { fitToClip, insertionRange } from './commands';
import { inTurn, showNew, tryToReplace } from './edit';
import { drawMeter, meterMicrophone } from './meter';
import { scheduleSave, setAudio, updateUI } from './operations';
import { stopPlayback } from './playback';
import { A, isNew } from './state';

/** How often the recorder hands over what it has. */
const PIECE_MS = 250;
/** For the recorder's own compression, which is meant for calls: here nothing of it may be heard. */
const BITS_PER_SECOND = 256_000;
/** Reading a longer recording takes a while. */
const LONG_MS = 60_000;

interface MicRecording {
  recorder: MediaRecorder;
  stream: MediaStream;
  /** Milliseconds. */
  began: number;
}

let micRecording: MicRecording | null = null;
let micMeterFrame = 0;

/** While it is, the time display belongs to the recording. */
export function isRecording(): boolean {
  return micRecording !== null;
}

export function updateRecordButton(): void {
  const on = isRecording();
  byId('bRec').classList.toggle('recording', on);
  byId('tc').classList.toggle('recording', on);
  byId('empty').classList.toggle('now', on);
  setButtonIcon('bRec', on ? 'stop' : 'mic', on ? 'Stop' : 'Record');
}

function tick(): void {
  if (!micRecording) return;
  byId('tc').textContent = formatTime((performance.now() - micRecording.began) / 1000, 1);
  drawMeter();
  micMeterFrame = requestAnimationFrame(tick);
}

function analyserOf(stream: MediaStream): AnalyserNode | null {
  try {
    const context = getAudioContext();
    const analyser = context.createAnalyser();
    analyser.fftSize = 1024;
    context.createMediaStreamSource(stream).connect(analyser);
    return analyser;
  } catch {
    // The recording goes on without a meter.
    return null;
  }
}

function end({ stream }: MicRecording): void {
  cancelAnimationFrame(micMeterFrame);
  endStream(stream);
  micRecording = null;
  meterMicrophone(null);
  updateRecordButton();
}

/** A new clip when there was none, else a part of the open one: behind what was recorded or put in just before. */
async function take(recorded: PlanarAudio): Promise<void> {
  if (!A.ch || A.isExample) {
    setAudio(recorded.ch, recorded.sr, 'Recording');
    Object.assign(A, showNew({ a: 0 }, recorded.ch));
    A.dirty = true;
    scheduleSave();
    return;
  }
  const { ch, sel } = A;
  const place = sel?.[isNew] ? { a: sel.b, b: sel.b } : insertionRange();
  const fitted = await fitToClip(recorded);
  const added = await tryToReplace(ch, place, fitted, 'Record', showNew(place, fitted));
  // Another clip was opened in that moment: the recording goes into that one.
  if (!added) await take(recorded);
}

async function finish(pieces: Blob[], type: string, duration: number): Promise<void> {
  const extension = /mp4|aac|m4a/.test(type) ? 'm4a' : 'webm';
  const file = new File(pieces, `Recording.${extension}`, { type: type || 'audio/webm' });
  const stay = askBeforeClosing();
  const add = () =>
    inTurn(async () => {
      const recorded = await decodeAudioFile(file);
      if (!recorded.ch[0]?.length) throw new Error('The recording is empty.');
      await take(recorded);
    });
  try {
    await (duration > LONG_MS ? withBusy('Adding the recording', add) : add());
    showToast('Recording added');
  } catch {
    // What was said may not be said again: the file itself is still there.
    const keep = { label: 'Save the file', fn: () => void saveBlob(file.name, file) };
    showToast('Could not read the recording.', 'warn', file.size > 0 ? keep : undefined);
  }
  stay();
  updateUI();
}

function begin(stream: MediaStream): void {
  const recorder = new MediaRecorder(stream, { audioBitsPerSecond: BITS_PER_SECOND });
  const pieces: Blob[] = [];
  const recording: MicRecording = { recorder, stream, began: performance.now() };
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0) pieces.push(data);
  };
  // It also stops by itself, when the microphone is unplugged, say.
  recorder.onstop = () => {
    end(recording);
    void finish(pieces, recorder.mimeType, performance.now() - recording.began);
  };
  recorder.start(PIECE_MS);
  micRecording = recording;
  meterMicrophone(analyserOf(stream));
  updateRecordButton();
  tick();
}

/** Starts a recording, or ends the one that runs. */
export async function recordMic(): Promise<void> {
  if (micRecording) {
    if (micRecording.recorder.state !== 'inactive') micRecording.recorder.stop();
    return;
  }
  const stream = await openMicrophone({ needs: ['MediaRecorder'] });
  if (!stream) return;
  try {
    stopPlayback();
    begin(stream);
  } catch {
    endStream(stream);
    showToast('This browser cannot record audio.', 'warn');
  }
}
