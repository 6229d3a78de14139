/** What the page knows of the video editor before anybody has opened it. */
import {
  arrive,
  CLOUD_KEYS,
  fileTakers,
  isVideo,
  linkTargets,
  openSampleEdit,
  projectFormats,
  publish,
  toolRunners,
  views,
  vProjects,
  wing,
} from '../shell';
import { addStartTool, clearDownloadedExports } from './core';
import { firstSteps } from './first-steps';
import type { VideoTask } from './tasks';

const video = wing(() => import('./wing'));

/** Page scripts look for the objects themselves; their members come with the wing. */
const HOOKS = [
  '__velmoranAI',
  '__velmoranVideo',
  '__velmoranMotion',
  '__velmoranExtra',
  '__velmoranPlus',
  '__velmoranPost',
] as const;

/** Tools that begin with a file, and what the dialog says that asks for it. */
const TASKS: Readonly<Record<VideoTask, string>> = {
  vcut: 'Cut and trim a video',
  captions: 'Add captions to a video',
  pauses: 'Cut pauses from a video',
  addmusic: 'Add music to a video',
  bg: 'Remove a video background',
  blur: 'Blur faces in a video',
  blurarea: 'Blur an area of a video',
  stab: 'Stabilise shaky video',
  slowmo: 'Smooth slow motion',
  upscale: 'Upscale a video',
  dub: 'Translate a video (dubbing)',
  gif: 'Turn a video into a GIF',
  thumb: 'Make a thumbnail',
};

/** The second is what files of the former product say. */
const FORMATS = ['velmoran-project', 'quillmar-project'];

export function addVideoRows(): void {
  for (const name of HOOKS) publish(name, {});
  // Whoever runs a site may set its keys before anybody needs them.
  publish('__velmoranCloud', { CLOUD_KEYS });
  views.add({ id: 'video', wing: video, ...firstSteps });
  const open = async (files: File[]) => {
    await arrive('video');
    await video.fn('vImport')(files);
  };
  fileTakers.add({ id: 'video', suits: (files) => files.some(isVideo), open, keepsPictures: true });
  linkTargets.add({ id: 'video', open });
  projectFormats.add(...FORMATS.map((id) => ({ id, open: video.fn('importProject') })));
  openSampleEdit.provide(video.fn('makeSampleEdit'));
  vProjects.provide(video.fn('showProjects'));
  const startTask = video.fn('startTask');
  addStartTool(
    ...(Object.entries(TASKS) as [VideoTask, string][]).map(([id, title]) => ({
      id,
      title,
      run: (clip: Parameters<typeof startTask>[1]) => startTask(id, clip),
    })),
  );
  toolRunners.add(
    { id: 'tts', run: video.fn('speechForEditor'), link: false },
    {
      id: 'record',
      link: false,
      async run() {
        await arrive('video');
        await video.fn('vRecord')();
      },
    },
  );
  void clearDownloadedExports();
}
