/** Tells two people apart: one speaks softly, the other loudly. How a voice sounds is its pitch. */
import { constant, json, model, node, value } from './onnx';

/** Samples of a stretch that is listened to, and from one to the next. */
const FRAME = 990;
/**
 * The pooling in the model and the numbers in the preprocessor's settings both come from FRAME and
 * STEP, so that frames are counted alike: n samples give floor((n - 990) / 270) + 1 of them, 589
 * for 160,000.
 */
const STEP = 270;
const BANDS = 80;
const PRINT = 256;

/** Silence, the soft voice, the loud one; then those that never come. */
const LOUDNESS = [0, 100, 400, 0, 0, 0, 0];
/**
 * Added to the mean size times its loudness. A mean of 0.1 gives 0, 8 and -60, so the soft voice
 * wins; 0.5 gives 0, 48 and 100, so the loud one does. The soft voice beats silence above 0.02,
 * the loud one beats the soft above about 0.33, and -99 never beats silence.
 */
const LEAST = [0, -2, -100, -99, -99, -99, -99];

/**
 * Sizes are taken before the mean, as the swings of a wave would otherwise cancel out. The turn
 * puts the single channel last, where it spreads over the seven classes.
 */
const segments = () =>
  model({
    inputs: [value('input_values', ['b', 1, 'n'])],
    outputs: [value('logits', ['b', 'f', LOUDNESS.length])],
    constants: [constant('loudness', [LOUDNESS.length], LOUDNESS), constant('least', [LEAST.length], LEAST)],
    nodes: [
      node('Abs', ['input_values'], ['size']),
      node('AveragePool', ['size'], ['mean'], { kernel_shape: [FRAME], strides: [STEP] }),
      node('Transpose', ['mean'], ['turned'], { perm: [0, 2, 1] }),
      node('Mul', ['turned', 'loudness'], ['weighed']),
      node('Add', ['weighed', 'least'], ['logits']),
    ],
  });

/**
 * Keeps the loudest value of each band over time, so the print does not grow with the length of
 * the sound, and mixes the 80 bands into 256 numbers. The mix is a fixed formula and not chance,
 * so equal features give equal prints in every run.
 */
const prints = () =>
  model({
    inputs: [value('input_features', ['b', 'f', BANDS])],
    outputs: [value('last_hidden_state', ['b', PRINT])],
    constants: [
      constant(
        'mix',
        [BANDS, PRINT],
        Float32Array.from({ length: BANDS * PRINT }, (_, i) => Math.sin(i * i * 0.37)),
      ),
    ],
    nodes: [
      node('ReduceMax', ['input_features'], ['bands'], { axes: [1], keepdims: 0 }),
      node('MatMul', ['bands', 'mix'], ['last_hidden_state']),
    ],
  });

/** By path inside the hub. */
export function speakerModels(): Record<string, Buffer> {
  const folder = (name: string, files: Record<string, Buffer>) =>
    Object.entries(files).map(([file, data]) => [`${name}/resolve/main/${file}`, data] as const);
  return Object.fromEntries([
    ...folder('pyannote-segmentation-3.0', {
      'config.json': json({ model_type: 'pyannote', architectures: ['PyAnnoteForAudioFrameClassification'] }),
      'preprocessor_config.json': json({
        feature_extractor_type: 'PyAnnoteFeatureExtractor',
        processor_class: 'PyAnnoteProcessor',
        feature_size: 1,
        sampling_rate: 16_000,
        step: STEP,
        offset: FRAME,
      }),
      'onnx/model.onnx': segments(),
    }),
    ...folder('wespeaker-voxceleb-resnet34-LM', {
      'config.json': json({ model_type: 'wespeaker-resnet' }),
      'preprocessor_config.json': json({
        feature_extractor_type: 'WeSpeakerFeatureExtractor',
        num_mel_bins: BANDS,
        sampling_rate: 16_000,
        fbank_centering_span: null,
        min_num_frames: 9,
      }),
      'onnx/model.onnx': prints(),
    }),
  ]);
}
