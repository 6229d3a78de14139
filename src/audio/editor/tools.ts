/** Tools of the start page and the tool search that need this editor alone. */
import { arrive, showToast, toolRunners } from '../../shell';
import { pickAndOpen } from './open';
import { recordMic } from './record';
import { A } from './state';

export function installTools(): void {
  toolRunners.add(
    // Of a video, too, it is the sound that is cut here.
    { id: 'cut', run: () => pickAndOpen(() => {}) },
    {
      id: 'join',
      run: () =>
        pickAndOpen(() => {
          if (A.markers.length === 0) showToast('Pick two or more files to join them.');
        }),
    },
    {
      id: 'mic',
      async run() {
        await arrive('audio');
        await recordMic();
      },
      link: {
        title: 'Record audio',
        body: 'Press Start and allow the microphone. The recording stays on your device.',
        button: 'Start',
        view: 'audio',
      },
    },
  );
}
