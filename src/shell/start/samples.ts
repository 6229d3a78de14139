/** The sample media that the site serves, for people who want to try an editor and have no file at hand. */
import { withBusy } from '../busy';
import type { ViewKey } from '../current-view';
import { fileTakers } from '../files-in';
import { operation } from '../operation';
import { showToast } from '../toast';

export const SAMPLE_MEDIA = {
  meadow: { path: '/demo/meadow.mp4', name: 'Meadow.mp4', type: 'video/mp4' },
  bird: { path: '/demo/bird.mp4', name: 'Bird.mp4', type: 'video/mp4' },
  bunny: { path: '/demo/bunny.mp4', name: 'Bunny.mp4', type: 'video/mp4' },
  song: { path: '/demo/sunny-pop.mp3', name: 'Sunny pop (made in Velmoran).mp3', type: 'audio/mpeg' },
  voice: { path: '/demo/podcast-intro-noisy.mp3', name: 'Podcast intro (noisy room).mp3', type: 'audio/mpeg' },
  photo: { path: '/demo/bunny-photo.jpg', name: 'Bunny in the meadow.jpg', type: 'image/jpeg' },
} as const;

export type SampleKey = keyof typeof SAMPLE_MEDIA;

/** Whose work the samples are. `scripts/make-demo.ts` makes them. */
export const SAMPLE_CREDIT = 'Clips and picture are painted by Velmoran’s own code and free to use.';

/** Downloads samples; `null` when one of them couldn't be had, which the user has then been told. */
export async function fetchSamples(keys: readonly SampleKey[]): Promise<File[] | null> {
  try {
    return await withBusy('Getting the sample', () =>
      Promise.all(
        keys.map(async (key) => {
          const { path, name, type } = SAMPLE_MEDIA[key];
          const answer = await fetch(path);
          if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
          return new File([await answer.blob()], name, { type });
        }),
      ),
    );
  } catch {
    showToast("Couldn't get the sample. Check your connection and try again.", 'warn');
    return null;
  }
}

/** Makes a finished little project in the video editor, which provides this. */
export const openSampleEdit = operation<() => Promise<void>>('openSampleEdit');

async function openIn(editor: ViewKey, key: SampleKey, message?: string): Promise<void> {
  const files = await fetchSamples([key]);
  if (!files) return;
  await fileTakers.find(editor)?.open(files, 'handed');
  if (message) showToast(message);
}

export type SampleEditor = 'video' | 'audio' | 'image' | 'music';

/** What each editor offers to try, and what the button for it says when the pointer rests on it. */
export const SAMPLES: Readonly<Record<SampleEditor, { title?: string; open(): Promise<void> }>> = {
  video: { open: () => openSampleEdit() },
  audio: {
    title: 'A voice recorded in a noisy room, to try noise removal and voice enhancement',
    open: () =>
      openIn(
        'audio',
        'voice',
        'A voice recorded in a noisy room. Try Noise reduction or Enhance voice on the right, then press play.',
      ),
  },
  image: {
    title: 'A photo to try background removal, filters and text on',
    open: () => openIn('image', 'photo', `Try Remove background, a filter or Add text. ${SAMPLE_CREDIT}`),
  },
  music: { open: () => openIn('music', 'song') },
};

/** Whether an editor is there that can open such a sample. */
export function canOpenSample(editor: string): editor is SampleEditor {
  if (!Object.hasOwn(SAMPLES, editor)) return false;
  return editor === 'video' ? openSampleEdit.provided : fileTakers.find(editor) !== undefined;
}
