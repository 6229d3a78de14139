/** Speaking into a tool. */

export interface SpokenTake {
  /** Seconds so far. */
  readonly seconds: number;
  /** Completes when the take has ended, which it also does when the microphone is unplugged. */
  readonly file: Promise<File>;
  stop(): void;
}

export function recordTake(stream: MediaStream): SpokenTake {
  const recorder = new MediaRecorder(stream);
  const pieces: Blob[] = [];
  recorder.ondataavailable = ({ data }) => pieces.push(data);
  const file = new Promise<File>((resolve) => {
    recorder.onstop = () => {
      const type = recorder.mimeType || 'audio/webm';
      const ending = /mp4|aac|m4a/.test(type) ? 'm4a' : 'webm';
      resolve(new File(pieces, `My recording.${ending}`, { type }));
    };
  });
  recorder.start();
  const began = performance.now();
  return {
    file,
    get seconds() {
      return (performance.now() - began) / 1000;
    },
    stop() {
      if (recorder.state !== 'inactive') recorder.stop();
    },
  };
}
