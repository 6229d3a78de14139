/**
 * Finding people and faces in pictures, fast enough for every frame of a film. Both models come with the program. They
 * answer at once, so they work where they are loaded: on the page or in a worker. When the graphics card was reset, they
 * fail; who asks again gets new ones.
 */
import faces from '@mediapipe/face_detection/face_detection_short_range.tflite?url';
import people from '@mediapipe/selfie_segmentation/selfie_segmentation.tflite?url';
import type { FaceDetector, ImageSegmenter } from '@mediapipe/tasks-vision';
import glue from '@mediapipe/tasks-vision/vision_wasm_module_internal.js?url';
import kernels from '@mediapipe/tasks-vision/vision_wasm_module_internal.wasm?url';
import { Failure, hasGraphicsCard, once } from '../../shell';
import { describeInput, type PixelScale } from './describe-input';

export type { FaceDetector, ImageSegmenter };

const PEOPLE: PixelScale = { mean: 0, deviation: 255 };
const FACES: PixelScale = { mean: 127.5, deviation: 127.5 };
const LEAST_FACE = 0.45;

type Factory = (options: object) => Promise<unknown>;

const here = globalThis as { ModuleFactory?: Factory };

/** It tells on the console how it works, as if that were errors. Real ones are thrown. */
const quiet = { stdout() {}, stderr() {} };

const runtime = once(async () => {
  const [library, own] = await Promise.all([
    import('@mediapipe/tasks-vision'),
    import(/* @vite-ignore */ new URL(glue, location.origin).href) as Promise<{ default: Factory }>,
  ]);
  const factory: Factory = (options) => own.default({ ...options, ...quiet });
  return { library, factory };
});

async function file(address: string): Promise<Uint8Array> {
  const response = await fetch(address);
  if (!response.ok) throw new Failure('network');
  return new Uint8Array(await response.arrayBuffer());
}

type Library = Awaited<ReturnType<typeof runtime>>['library'];
interface TaskOptions {
  baseOptions: { modelAssetBuffer: Uint8Array; delegate: 'GPU' | 'CPU' };
  canvas: OffscreenCanvas;
  runningMode: 'IMAGE';
}
type Make<T> = (
  library: Library,
  files: { wasmLoaderPath: string; wasmBinaryPath: string },
  options: TaskOptions,
) => Promise<T>;

interface Task {
  detect?(...given: unknown[]): unknown;
  segment?(...given: unknown[]): unknown;
  close(): void;
}

/**
 * What a model has on the graphics card goes when the card is reset, by sleep say. It would go on with wrong answers; so it
 * fails from then on, and `onLoss` is told.
 */
function watchCard<T extends Task>(model: T, canvas: OffscreenCanvas, onLoss: () => void): T {
  const gl = canvas.getContext('webgl2');
  if (!gl) return model;
  const check = () => {
    if (!gl.isContextLost()) return;
    onLoss();
    throw new Failure('card');
  };
  for (const look of ['detect', 'segment'] as const) {
    const run = model[look]?.bind(model);
    if (!run) continue;
    model[look] = (...given: unknown[]) => {
      check();
      const answer = run(...given);
      check();
      return answer;
    };
  }
  canvas.addEventListener('webglcontextlost', () => {
    onLoss();
    model.close();
  });
  return model;
}

let last: Promise<unknown> = Promise.resolve();

/** On the graphics card, or else on the processor. One after the other: the library takes its runtime from a global. */
async function load<T>(
  address: string,
  scale: PixelScale,
  outputs: number,
  make: Make<T>,
  onLoss: () => void,
): Promise<T> {
  const [{ library, factory }, model] = await Promise.all([runtime(), file(address)]);
  const modelAssetBuffer = describeInput(model, scale, outputs);
  const files = { wasmLoaderPath: '', wasmBinaryPath: new URL(kernels, location.origin).href };
  const made = async (delegate: 'GPU' | 'CPU') => {
    here.ModuleFactory = factory;
    const canvas = new OffscreenCanvas(1, 1);
    const baseOptions = { modelAssetBuffer, delegate };
    const task = await make(library, files, { baseOptions, canvas, runningMode: 'IMAGE' });
    watchCard(task as Task, canvas, onLoss);
    return task;
  };
  const task = last.then(() => (hasGraphicsCard() ? made('GPU').catch(() => made('CPU')) : made('CPU')));
  last = task.catch(() => {});
  return task;
}

/** Loads a model once for all who ask, and anew after the graphics card was reset. */
function model<T>(address: string, scale: PixelScale, outputs: number, make: Make<T>): () => Promise<T> {
  let current: (() => Promise<T>) | null = null;
  return () => {
    if (!current) {
      const mine = once(() =>
        load(address, scale, outputs, make, () => {
          if (current === mine) current = null;
        }),
      );
      current = mine;
    }
    return current();
  };
}

/** Tells for each pixel how surely it belongs to a person, 0 to 1: the first of its confidence masks. */
export const personSegmenter = model(people, PEOPLE, 1, ({ ImageSegmenter }, files, options) =>
  ImageSegmenter.createFromOptions(files, {
    ...options,
    outputCategoryMask: false,
    outputConfidenceMasks: true,
  }),
);

/** Finds faces that are not too far away. */
export const faceFinder = model(faces, FACES, 2, ({ FaceDetector }, files, options) =>
  FaceDetector.createFromOptions(files, { ...options, minDetectionConfidence: LEAST_FACE }),
);
