/** Tells how well pictures fit words: both become directions, which lie close to each other when they do. */
import { once, serveJobs } from '../../shell';
import { downloadProgress, modelHub } from '../hub';
import { MATCHING_MODEL } from '../places';

type Progress = (fraction: number, status?: string) => void;

/**
 * Runs on the processor only. Both jobs below go through this, so whichever comes first brings the
 * `progress` that hears of the download.
 */
const matcher = once(async (progress: Progress) => {
  const library = await modelHub('wasm');
  const { AutoTokenizer, AutoProcessor, CLIPTextModelWithProjection, CLIPVisionModelWithProjection } = library;
  const options = {
    device: 'wasm',
    dtype: 'q8',
    progress_callback: downloadProgress('picture finder', progress),
  } as const;
  // The two networks share one callback, so their files are added up to a single share. The
  // tokenizer and the processor load without being counted in it.
  const [tokenizer, processor, texts, pictures] = await Promise.all([
    AutoTokenizer.from_pretrained(MATCHING_MODEL),
    AutoProcessor.from_pretrained(MATCHING_MODEL),
    CLIPTextModelWithProjection.from_pretrained(MATCHING_MODEL, options),
    CLIPVisionModelWithProjection.from_pretrained(MATCHING_MODEL, options),
  ]);
  return { tokenizer, processor, texts, pictures, RawImage: library.RawImage };
});

/** Of length 1; all zero where there is no direction. */
function unit(values: Float32Array): Float32Array {
  // A vector of zeros would be divided by 0 and become NaN; divided by 1 it stays zero. 3 and 4
  // have the length 5 and become 0.6 and 0.8.
  const length = Math.hypot(...values) || 1;
  return values.map((value) => value / length);
}

/** The middle of several texts that say the same. */
async function ofTexts(texts: readonly string[], { progress }: { progress: Progress }): Promise<Float32Array> {
  const model = await matcher(progress);
  const { text_embeds } = await model.texts(
    model.tokenizer([...texts], { padding: true, truncation: true }) as object,
  );
  const { data, dims } = text_embeds as { data: Float32Array; dims: number[] };
  // The answers lie one after the other in `data`, `size` numbers for each text: with a size of 4,
  // the second text has 4 to 7.
  const size = dims[1]!;
  const sum = new Float32Array(size);
  for (const i of texts.keys()) {
    // Brought to length 1 before adding, so that each text weighs the same. Adding is enough for a
    // middle, since the last `unit` keeps only the direction.
    const one = unit(data.slice(i * size, (i + 1) * size));
    for (let k = 0; k < size; k++) sum[k]! += one[k]!;
  }
  return unit(sum);
}

async function ofPicture(picture: Blob, { progress }: { progress: Progress }): Promise<Float32Array> {
  const model = await matcher(progress);
  const { image_embeds } = await model.pictures(await model.processor(await model.RawImage.fromBlob(picture)));
  return unit((image_embeds as { data: Float32Array }).data);
}

const matchingJobs = { ofTexts, ofPicture };
export type MatchingJobs = typeof matchingJobs;

serveJobs(matchingJobs);
