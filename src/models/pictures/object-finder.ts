/** Finds whole objects by points on them. It looks at a picture once, which takes a while; then each answer is quick. */
import type { SamModel, SamProcessor } from '@huggingface/transformers';
import { once } from '../../shell';
import { onBestDevice } from '../gpu';
import { downloadProgress, modelHub } from '../hub';
import { OBJECT_MODEL } from '../places';

type Progress = (fraction: number, status?: string) => void;

export const objectFinder = once(async (progress: Progress = () => {}) => {
  const { AutoModel, AutoProcessor, RawImage, Tensor } = await modelHub();
  const model = await onBestDevice((device) =>
    AutoModel.from_pretrained(OBJECT_MODEL, {
      device,
      dtype: 'fp32',
      progress_callback: downloadProgress('object finder', progress),
    }),
  );
  const processor = await AutoProcessor.from_pretrained(OBJECT_MODEL);
  return { model: model as SamModel, processor: processor as SamProcessor, RawImage, Tensor };
});

interface Values {
  readonly data: Float32Array;
  readonly dims: number[];
}

/** What the model knows of a picture. */
export interface SeenPicture {
  readonly image: Values;
  readonly places: Values;
  /** The size in which it was seen. */
  readonly height: number;
  readonly width: number;
}

export async function seeObjects({ data, width, height }: ImageData): Promise<SeenPicture> {
  const { model, processor, RawImage } = await objectFinder();
  const { pixel_values, reshaped_input_sizes } = await processor(new RawImage(data, width, height, 4));
  const seen = await model.get_image_embeddings({ pixel_values });
  const values = ({ data, dims }: { data: unknown; dims: number[] }): Values => ({
    data: data as Float32Array,
    dims: [...dims],
  });
  const [[seenHeight, seenWidth]] = reshaped_input_sizes;
  return {
    image: values(seen.image_embeddings),
    places: values(seen.image_positional_embeddings),
    height: seenHeight,
    width: seenWidth,
  };
}

/** A point as fractions of the picture, and whether it lies on the object or beside it. */
export type ObjectPoint = readonly [x: number, y: number, inside: boolean];

/** White where the object is, in the given size. */
export async function outlineObject(
  { image, places, height, width }: SeenPicture,
  points: readonly ObjectPoint[],
  size: { readonly width: number; readonly height: number },
): Promise<ImageData> {
  const { model, processor, Tensor } = await objectFinder();
  const at = Float32Array.from(points.flatMap(([x, y]) => [x * width, y * height]));
  const inside = BigInt64Array.from(points, ([, , isInside]) => (isInside ? 1n : 0n));
  const { iou_scores, pred_masks } = await model({
    image_embeddings: new Tensor('float32', image.data, image.dims),
    image_positional_embeddings: new Tensor('float32', places.data, places.dims),
    input_points: new Tensor('float32', at, [1, 1, points.length, 2]),
    input_labels: new Tensor('int64', inside, [1, 1, points.length]),
  });
  // It has several answers, and says how good each may be.
  const scores = [...(iou_scores.data as Float32Array)];
  const best = scores.indexOf(Math.max(...scores));
  const [mask] = await processor.post_process_masks(
    pred_masks.slice(null, null, [best, best + 1]),
    [[size.height, size.width]],
    [[height, width]],
  );
  const isObject = mask.data as Uint8Array;
  const result = new ImageData(size.width, size.height);
  const colours = new Uint32Array(result.data.buffer);
  for (let pixel = 0; pixel < colours.length; pixel++) if (isObject[pixel]) colours[pixel] = 0xffffffff;
  return result;
}
