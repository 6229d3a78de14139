/** A model that knows pictures by their colour, and two words that have one: "coffee" is red, "meadow" is green. */
import { constant, INT64, json, model, node, value } from './onnx';

const WORDS = ['<pad>', '<unk>', 'coffee', 'meadow'];
/** What the words look like. Others say next to nothing. */
const COLOURS = [0, 0, 0, 0.01, 0.01, 0.01, 1, 0, 0, 0, 1, 0];

const tokenizer = {
  version: '1.0',
  truncation: null,
  padding: null,
  added_tokens: [
    {
      id: 0,
      content: '<pad>',
      special: true,
      single_word: false,
      lstrip: false,
      rstrip: false,
      normalized: false,
    },
  ],
  normalizer: { type: 'Lowercase' },
  pre_tokenizer: { type: 'Whitespace' },
  post_processor: null,
  decoder: null,
  model: {
    type: 'WordLevel',
    vocab: Object.fromEntries(WORDS.map((word, id) => [word, id])),
    unk_token: '<unk>',
  },
};

const texts = () =>
  model({
    inputs: [value('input_ids', ['b', 's'], INT64)],
    outputs: [value('text_embeds', ['b', 3])],
    constants: [constant('colours', [WORDS.length, 3], COLOURS)],
    nodes: [
      node('Gather', ['colours', 'input_ids'], ['each']),
      node('ReduceMean', ['each'], ['text_embeds'], { axes: [1], keepdims: 0 }),
    ],
  });

const pictures = () =>
  model({
    inputs: [value('pixel_values', ['b', 3, 224, 224])],
    outputs: [value('image_embeds', ['b', 3])],
    nodes: [node('ReduceMean', ['pixel_values'], ['image_embeds'], { axes: [2, 3], keepdims: 0 })],
  });

/** By path inside the model's folder. */
export function matchingModel(): Record<string, Buffer> {
  return {
    'tokenizer.json': json(tokenizer),
    'tokenizer_config.json': json({
      tokenizer_class: 'PreTrainedTokenizerFast',
      model_max_length: 77,
      pad_token: '<pad>',
      unk_token: '<unk>',
    }),
    'config.json': json({
      model_type: 'clip',
      architectures: ['CLIPModel'],
      projection_dim: 3,
      text_config: { model_type: 'clip_text_model' },
      vision_config: { model_type: 'clip_vision_model' },
    }),
    'preprocessor_config.json': json({
      image_processor_type: 'CLIPImageProcessor',
      do_resize: true,
      size: 224,
      do_center_crop: true,
      crop_size: 224,
      do_rescale: true,
      do_normalize: true,
      image_mean: [0, 0, 0],
      image_std: [1, 1, 1],
    }),
    'onnx/text_model_quantized.onnx': texts(),
    'onnx/vision_model_quantized.onnx': pictures(),
  };
}
