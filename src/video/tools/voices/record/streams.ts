/** The pictures and sounds that are recorded, as the user allows them. */
import { getAudioContext } from '../../../../audio/dsp';
import { endStream, showToast } from '../../../../shell';
import type { RecordSettings } from './settings';

export interface Source {
  name: 'Screen' | 'Camera';
  stream: MediaStream;
  /** Bits a second. */
  bits: number;
}

export interface Captured {
  /** The screen first. */
  sources: Source[];
  /** Without one of these the recording isn't what was wanted: it ends. */
  needed: MediaStreamTrack[];
  /** Lets all of them go. */
  end(): void;
}

const CLEANED = { echoCancellation: true, noiseSuppression: true };

/** The screen's picture with all these sounds in one. */
function withSounds(screen: MediaStream, microphone: MediaStream): MediaStream {
  const context = getAudioContext();
  const mix = context.createMediaStreamDestination();
  for (const stream of [screen, microphone]) {
    if (stream.getAudioTracks().length > 0) context.createMediaStreamSource(stream).connect(mix);
  }
  return new MediaStream([...screen.getVideoTracks(), ...mix.stream.getAudioTracks()]);
}

/** None when something was refused, which the user has been told. */
export async function capture({ src, mic, sys }: RecordSettings): Promise<Captured | null> {
  const open: MediaStream[] = [];
  const needed: MediaStreamTrack[] = [];
  const end = () => {
    for (const stream of open) endStream(stream);
  };
  const opened = async (asked: Promise<MediaStream>) => {
    const stream = await asked;
    open.push(stream);
    return stream;
  };
  const { mediaDevices } = navigator;
  const sources: Source[] = [];
  try {
    if (src !== 'cam') {
      const wish = { video: { frameRate: 30 }, audio: sys };
      const screen = await opened(mediaDevices.getDisplayMedia(wish));
      sources.push({ name: 'Screen', stream: screen, bits: 6_000_000 });
      // Its sound comes and goes with what is shown.
      needed.push(...screen.getVideoTracks());
    }
    const audio = mic && CLEANED;
    if (src !== 'screen') {
      const video = { width: { ideal: 1280 }, height: { ideal: 720 } };
      const camera = await opened(mediaDevices.getUserMedia({ video, audio }));
      sources.push({ name: 'Camera', stream: camera, bits: 2_500_000 });
      needed.push(...camera.getTracks());
    } else if (mic) {
      const microphone = await opened(mediaDevices.getUserMedia({ audio }));
      needed.push(...microphone.getTracks());
      const [screen] = sources;
      screen!.stream = withSounds(screen!.stream, microphone);
    }
  } catch {
    const isCamera = src === 'cam' || sources.length > 0;
    end();
    showToast(
      isCamera ? 'Allow the camera and microphone to record.' : 'Screen sharing was cancelled.',
      'warn',
    );
    return null;
  }
  return { sources, needed, end };
}
