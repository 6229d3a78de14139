/** The microphone, for whoever records, measures or tunes. */
import { showToast } from './toast';

export interface MicrophoneWish {
  /** Made clearer by the browser, as in a call. Otherwise it comes as it is. */
  cleaned?: boolean;
  /** What the browser must know beside the microphone, by its global name: "MediaRecorder". */
  needs?: readonly string[];
  /** What to tell when there is no such thing here, and when the user or the system refuses. */
  missing?: string;
  refused?: string;
}

/** The browser is asking the user: a second press must not ask again. */
let asking = false;

/** Asks for the microphone. `null` when it can't be had, which the user has been told. Give it back by `endStream`. */
export async function openMicrophone({
  cleaned = false,
  needs = [],
  missing = 'This browser cannot record audio.',
  refused = 'Microphone access is blocked.',
}: MicrophoneWish = {}): Promise<MediaStream | null> {
  if (asking) return null;
  if (!navigator.mediaDevices?.getUserMedia || !needs.every((name) => name in globalThis)) {
    showToast(missing, 'warn');
    return null;
  }
  asking = true;
  try {
    return await navigator.mediaDevices.getUserMedia({
      audio: { echoCancellation: cleaned, noiseSuppression: cleaned, autoGainControl: cleaned },
    });
  } catch {
    showToast(refused, 'warn');
    return null;
  } finally {
    asking = false;
  }
}

const USUAL_DELAY = 0.01;

/** From a sound at the microphone until the page gets it, in seconds. */
export function microphoneDelay(stream: MediaStream): number {
  const settings: (MediaTrackSettings & { latency?: number }) | undefined = stream
    .getAudioTracks()[0]
    ?.getSettings();
  return settings?.latency ?? USUAL_DELAY;
}

/** Lets a microphone, camera or screen go. */
export function endStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
