/** Links and search results that lead straight to a task in the image editor, whether it is loaded or not. */
import { arrive, isIndexed, type Later, PHOTO_FILES, pickFiles, type ToolRunner, toolRunners } from '../shell';
import type { DesignTask, PhotoTask } from './core';
import type { FeatureTask } from './features';

/**
 * Only a type, so naming the wing here does not load it.
 */
type Wing = typeof import('./wing');

/**
 * The record type demands a title for each `PhotoTask`; a new task without one does not compile.
 */
const PHOTO_TOOLS: Readonly<Record<PhotoTask, string>> = {
  imbg: 'Remove a photo background',
  imerase: 'Remove objects from a photo',
  imup: 'Upscale a photo',
  imenhance: 'Enhance a photo',
  crop: 'Crop a photo',
  imedit: 'Edit a photo',
};

/**
 * The values are more than labels: they are what `startTemplate` receives, while the keys serve as
 * ids of the tools.
 */
const TEMPLATE_TOOLS = {
  thumbtpl: 'Bold thumbnail',
  logo: 'Logo',
  poster: 'Poster',
  flyer: 'Flyer',
  invite: 'Invitation',
  card: 'Business card',
  slides: 'Slide title',
};

const DESIGN_TOOLS: readonly DesignTask[] = ['collage', 'qr', 'design', 'image'];
const FEATURE_TOOLS: readonly FeatureTask[] = ['aiimg', 'aidesign', 'chart', 'animate'];

/**
 * Shared by the sky and colour tools. `as const` keeps `view` the literal "image" instead of any
 * string.
 */
const WITH_AI = {
  body: 'Choose a photo. It stays on your device, apart from the AI step.',
  button: 'Choose a photo',
  view: 'image',
} as const;

/** Asks for a file while the press is fresh, and only then loads what works on it. */
async function withFile(accept: string, work: (file: File) => Promise<void>): Promise<void> {
  // Nothing is awaited before the picker is called, since browsers open a file chooser only
  // shortly after a press. Loading first could use that time up.
  const [file] = await pickFiles({ accept, multiple: false });
  // With no file chosen, `work` is not called and nothing further happens.
  if (file) await work(file);
}

/**
 * Builds one runner for each tool and adds them all in a single call. The names given to
 * `image.fn` are exports of the wing, so renaming one there means changing it here too.
 */
export function addImageTools(image: Later<Wing>): void {
  const startWithPhoto = image.fn('startWithPhoto');
  const startTemplate = image.fn('startTemplate');
  const startDesignTask = image.fn('startDesignTask');
  const openBatchDialog = image.fn('openBatchDialog');
  const startFeatureTask = image.fn('startFeatureTask');
  const startMockup = image.fn('startMockup');
  const startWithSky = image.fn('startWithSky');
  const startColourising = image.fn('startColourising');
  const startFill = image.fn('startFill');
  const openPsd = image.fn('imOpenPsd');
  const rows: ToolRunner[] = [
    ...(Object.entries(PHOTO_TOOLS) as [PhotoTask, string][]).map(([id, title]) => ({
      id,
      // The task goes along with the file, because one function serves all the photo tools.
      run: () => withFile(PHOTO_FILES, (file) => startWithPhoto(id, file)),
      link: {
        title,
        body: 'Choose a photo to start. It stays on your device.',
        button: 'Choose a photo',
        view: 'image' as const,
      },
    })),
    {
      id: 'psd',
      run: () =>
        withFile('.psd,.psb,image/vnd.adobe.photoshop', async (file) => {
          // The PSD is handed over only after arriving in the image view has finished; if that
          // fails, the file is not opened.
          await arrive('image');
          await openPsd(file);
        }),
      link: {
        title: 'Open a Photoshop file',
        body: 'Choose a PSD file. It opens with its layers and stays on your device.',
        button: 'Choose a PSD',
        view: 'image',
      },
    },
    {
      id: 'mockup',
      // `startMockup` needs nothing but the file, so it is passed as the work itself; the sky,
      // colour and fill tools do the same.
      run: () => withFile(PHOTO_FILES, startMockup),
      link: {
        title: 'Put your design on a mockup',
        body: 'Choose a picture of your design. It stays on your device.',
        button: 'Choose a file',
        view: 'image',
      },
    },
    {
      id: 'sky',
      run: () => withFile(PHOTO_FILES, startWithSky),
      link: { title: 'Replace the sky in a photo', ...WITH_AI },
    },
    {
      id: 'colorize',
      run: () => withFile(PHOTO_FILES, startColourising),
      link: { title: 'Add colour to an old photo', ...WITH_AI },
    },
    {
      id: 'gfill',
      run: () => withFile(PHOTO_FILES, startFill),
      link: {
        title: 'Change part of a photo with AI',
        body: 'Choose a photo. Then select the area to change and type what should be there.',
        button: 'Choose a photo',
        view: 'image',
      },
    },
    {
      id: 'batchimg',
      // No file is asked for first, so this runner goes straight to the view and opens the dialog
      // once it is there.
      async run() {
        await arrive('image');
        await openBatchDialog();
      },
      link: false,
    },
    ...Object.entries(TEMPLATE_TOOLS).map(([id, name]) => ({
      id,
      // Passes the name, not the id: "thumbtpl" starts "Bold thumbnail".
      run: () => startTemplate(name),
      link: false as const,
    })),
    ...DESIGN_TOOLS.map((id) => ({ id, run: () => startDesignTask(id), link: false as const })),
    ...FEATURE_TOOLS.map((id) => ({ id, run: () => startFeatureTask(id), link: false as const })),
  ];
  // Rows whose id is not indexed are copied with `unlisted` set; the others go in as they are. The
  // mark is worked out here, so no row above has to carry it.
  toolRunners.add(...rows.map((row) => (isIndexed(row.id) ? row : { ...row, unlisted: true as const })));
}
