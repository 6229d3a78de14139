/** What the page knows of the waveform editor before anybody has opened it. */
import {
  arrive,
  fileTakers,
  isIndexed,
  linkTargets,
  pickFiles,
  publish,
  toolRunners,
  views,
  wing,
  workOnEach,
} from '../../shell';
import type { EffectId } from '../dsp';
import { EFFECT_NAMES } from './effect-names';
import { firstSteps } from './first-steps';
import type { SoundTool } from './tools';

const audio = wing(() => import('./wing'));

export function addAudioRows(): void {
  // Page scripts look for the object itself; its members come with the wing.
  publish('__velmoranAtr', {});
  publish('__velmoranAI', {});
  views.add({ id: 'audio', wing: audio, ...firstSteps });
  const openOrJoin = audio.fn('openOrJoin');
  linkTargets.add({ id: 'open', open: openOrJoin }, { id: 'insert', open: audio.fn('insertFiles') });
  fileTakers.add({
    id: 'audio',
    // Whatever no other editor wants: there may be sound in it.
    order: 100,
    suits: () => true,
    async open(files) {
      await openOrJoin(files);
    },
  });
  addTools();
}

/** Asks for files while the press is fresh, and only then loads what works on them. */
function withSound(tool: SoundTool | EffectId): () => Promise<void> {
  return async () => {
    const files = await pickFiles();
    if (files.length === 0 || (files.length > 1 && (await workOnEach(tool, files)))) return;
    await audio.fn('startWithSound')(tool, files);
  };
}

function addTools(): void {
  toolRunners.add(
    ...(['cut', 'join'] as const).map((id) => ({ id, run: withSound(id) })),
    {
      id: 'mic',
      async run() {
        await arrive('audio');
        await audio.fn('recordMic')();
      },
      link: {
        title: 'Record audio',
        body: 'Press Start and allow the microphone. The recording stays on your device.',
        button: 'Start',
        view: 'audio',
      },
    },
    // The tool index has names of its own for some of them.
    ...(Object.entries(EFFECT_NAMES) as [EffectId, string][]).map(([id, title]) =>
      isIndexed(id)
        ? { id, run: withSound(id) }
        : { id, run: withSound(id), unlisted: true as const, link: { view: 'audio' as const, title } },
    ),
    ...(['convert', 'video', 'ring'] as const).map((id) => ({ id, run: withSound(id) })),
    {
      id: 'transcript',
      link: false,
      async run() {
        await arrive('audio');
        await audio.fn('startTranscript')();
      },
    },
  );
}
