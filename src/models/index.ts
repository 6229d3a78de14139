/**
 * Neural networks on the user's own computer, for sound, pictures and text alike.
 *
 * To add a model: name its place in `places.ts`. In a worker of your own, load it with `loadModel`, or with the library
 * that `modelHub` gives, inside `once`, and offer what it does through `serveJobs`. The page starts that worker with
 * `jobWorker`, which brings progress and cancel. `src/audio/dsp/speech` does it so. Files are fetched on first use and
 * kept on this device; importing this loads nothing heavy.
 *
 * Here already, for every room with pictures: cutting out, finding the object at a point, filling in and enlarging
 * (`pictures/`), finding people and faces frame by frame (`vision/`), and telling which picture fits some words
 * (`matching/`).
 */
export { fetchModel } from './fetch-model';
export { hasGpu } from './gpu';
export { downloadProgress, modelHub } from './hub';
export { loadModel } from './load-model';
export { endMatching, pictureVector, textVector } from './matching/matching';
export {
  enlargePhoto,
  fillIn,
  findObject,
  findSubject,
  loadBetween,
  loadCutout,
  loadEraser,
  loadObjectFinder,
  loadPhotoUpscaler,
  loadUpscaler,
  pictureBetween,
  type SeenPicture,
  seeObjects,
  type UpscaleFactor,
  upscalePicture,
} from './pictures/pictures';
export {
  DFN_MODEL_BASE,
  MODEL_HUB,
  PIPER_VOICES,
  TRANSLATION_MODELS,
  VOCAL_MODEL_BASE,
  VOICE_PRINT_MODEL,
  VOICE_SEGMENTS_MODEL,
} from './places';
export { type FaceDetector, faceFinder, type ImageSegmenter, personSegmenter } from './vision/vision';
