/** Effects on the open clip. */
import { players, publish } from '../../../shell';
import { openAudioExportDialog } from '../../dsp';
import { openFx } from '../operations';
import { stopPlayback } from '../playback';
import { A } from '../state';
import { applyFx } from './apply';
import { installFxDialog } from './dialog';
import { stopFxPreview } from './preview';
import { installRack } from './rack';
import { installEffectTools } from './tools';

export function installEffects(): void {
  installFxDialog();
  installRack();
  installEffectTools();
  // Without a sound of its own, the dialog saves the open clip.
  openAudioExportDialog.extend('clip of the audio editor', (next) => (format, source) => {
    stopPlayback();
    const { ch } = A;
    const onSaved = (whole: boolean) => {
      // Edits outside the saved part are kept nowhere yet.
      if (whole && A.ch === ch) A.dirty = false;
    };
    return next(format, source ?? { ...A, onSaved });
  });
  players.add({ id: 'fxPreview', staysIn: (view) => view === 'audio', stop: () => stopFxPreview() });
  publish('__velmoran', { openFx, applyFx });
}
