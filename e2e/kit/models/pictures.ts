/** Models for pictures, with results that can be worked out by hand. */
import { constant, INT64, json, model, node, value, whole } from './onnx';

/** Takes the bright parts of a picture for its subject. */
export const brightSubject = () =>
  model({
    inputs: [value('img', [1, 3, 1024, 1024])],
    outputs: [value('mask', [1, 1, 1024, 1024])],
    nodes: [node('ReduceMean', ['img'], ['mask'], { axes: [1], keepdims: 1 })],
  });

/** Fills what was painted over with an even grey, and leaves the rest as it is. */
export const greyFilling = () =>
  model({
    inputs: [value('image', [1, 3, 512, 512]), value('mask', [1, 1, 512, 512])],
    outputs: [value('output', [1, 3, 512, 512])],
    constants: [constant('one', [], [1]), constant('grey', [], [0.5])],
    nodes: [
      node('Sub', ['one', 'mask'], ['rest']),
      node('Mul', ['image', 'rest'], ['kept']),
      node('Mul', ['mask', 'grey'], ['filled']),
      node('Add', ['kept', 'filled'], ['output']),
    ],
  });

/** Fills what was painted over with what is all but black, and answers with levels up to 255. */
export const darkFilling = () =>
  model({
    inputs: [value('image', [1, 3, 512, 512]), value('mask', [1, 1, 512, 512])],
    outputs: [value('output', [1, 3, 512, 512])],
    constants: [constant('one', [], [1]), constant('dark', [], [0.7]), constant('white', [], [255])],
    nodes: [
      node('Sub', ['one', 'mask'], ['rest']),
      node('Mul', ['image', 'rest'], ['kept']),
      node('Mul', ['kept', 'white'], ['levels']),
      node('Mul', ['mask', 'dark'], ['filled']),
      node('Add', ['levels', 'filled'], ['output']),
    ],
  });

/** Makes each pixel a square of sixteen. */
export const largerPixels = () =>
  model({
    inputs: [value('image', [1, 3, 128, 128])],
    outputs: [value('upscaled_image', [1, 3, 512, 512])],
    constants: [constant('region', [0], []), constant('factors', [4], [1, 1, 4, 4])],
    nodes: [
      node('Resize', ['image', 'region', 'factors'], ['upscaled_image'], {
        mode: 'nearest',
        coordinate_transformation_mode: 'asymmetric',
        nearest_mode: 'floor',
      }),
    ],
  });

/** Mixes two pictures as if the one became the other. */
export const crossfading = () =>
  model({
    inputs: [
      value('img0', [1, 3, 'height', 'width']),
      value('img1', [1, 3, 'height', 'width']),
      value('timestep', [1]),
    ],
    outputs: [value('output', [1, 3, 'height', 'width'])],
    nodes: [
      node('Sub', ['img1', 'img0'], ['change']),
      node('Mul', ['change', 'timestep'], ['part']),
      node('Add', ['img0', 'part'], ['output']),
    ],
  });

/** The files of a model that makes each pixel a square of four. */
export const doublePixels = () => ({
  'config.json': json({ model_type: 'swin2sr', architectures: ['Swin2SRForImageSuperResolution'] }),
  'preprocessor_config.json': json({
    image_processor_type: 'Swin2SRImageProcessor',
    do_pad: true,
    do_rescale: true,
    pad_size: 8,
    rescale_factor: 1 / 255,
  }),
  'model.onnx': model({
    inputs: [value('pixel_values', [1, 3, 'height', 'width'])],
    outputs: [value('reconstruction', [1, 3, 'large height', 'large width'])],
    constants: [constant('region', [0], []), constant('factors', [4], [1, 1, 2, 2])],
    nodes: [
      node('Resize', ['pixel_values', 'region', 'factors'], ['reconstruction'], {
        mode: 'nearest',
        coordinate_transformation_mode: 'asymmetric',
        nearest_mode: 'floor',
      }),
    ],
  }),
});

/**
 * The files of a model that takes all that is as bright as a point for one object. It has two more answers, which it
 * thinks less of: nothing and everything.
 */
export const evenObjects = () => {
  const seen = (name: string) => value(name, [1, 3, 64, 64]);
  return {
    'config.json': json({ model_type: 'sam', architectures: ['SamModel'] }),
    'preprocessor_config.json': json({
      image_processor_type: 'SamImageProcessor',
      processor_class: 'SamProcessor',
      do_convert_rgb: true,
      do_normalize: true,
      do_pad: true,
      do_rescale: true,
      do_resize: true,
      image_mean: [0.5, 0.5, 0.5],
      image_std: [0.5, 0.5, 0.5],
      pad_size: { height: 1024, width: 1024 },
      resample: 2,
      rescale_factor: 1 / 255,
      size: { longest_edge: 1024 },
    }),
    'vision_encoder.onnx': model({
      inputs: [value('pixel_values', [1, 3, 'height', 'width'])],
      outputs: [seen('image_embeddings'), seen('image_positional_embeddings')],
      nodes: [
        node('AveragePool', ['pixel_values'], ['image_embeddings'], {
          kernel_shape: [16, 16],
          strides: [16, 16],
        }),
        node('Identity', ['image_embeddings'], ['image_positional_embeddings']),
      ],
    }),
    'prompt_encoder_mask_decoder.onnx': model({
      inputs: [
        value('input_points', [1, 1, 'count', 2]),
        value('input_labels', [1, 1, 'count'], INT64),
        seen('image_embeddings'),
        seen('image_positional_embeddings'),
      ],
      outputs: [value('iou_scores', [1, 1, 3]), value('pred_masks', [1, 1, 3, 256, 256])],
      constants: [
        constant('scores', [1, 1, 3], [0.7, 0.9, 0.8]),
        constant('one', [], [1]),
        constant('half', [], [0.5]),
        constant('two', [], [2]),
        constant('near', [], [0.2]),
        constant('unit', [], [2 / 1024]),
        constant('each point', [4], whole(-1, 1, 1, 1)),
        constant('first', [1], whole(0)),
        constant('region', [0], []),
        constant('factors', [4], [1, 1, 4, 4]),
      ],
      nodes: [
        node('ReduceMean', ['image_embeddings'], ['levels'], { axes: [1], keepdims: 1 }),
        // What is at the points: places there count from -1 to 1.
        node('Mul', ['input_points', 'unit'], ['doubled']),
        node('Sub', ['doubled', 'one'], ['places']),
        node('GridSample', ['levels', 'places'], ['found'], { mode: 'nearest' }),
        node('Reshape', ['found', 'each point'], ['level']),
        node('Sub', ['levels', 'level'], ['difference']),
        node('Abs', ['difference'], ['distance']),
        node('Sub', ['near', 'distance'], ['nearness']),
        node('Sign', ['nearness'], ['sign']),
        node('Relu', ['sign'], ['like it']),
        // Each point adds its object, or takes it away.
        node('Cast', ['input_labels'], ['labels'], { to: 1 }),
        node('Reshape', ['labels', 'each point'], ['label']),
        node('Mul', ['label', 'two'], ['twice']),
        node('Sub', ['twice', 'one'], ['direction']),
        node('Mul', ['like it', 'direction'], ['parts']),
        node('ReduceSum', ['parts', 'first'], ['sum'], { keepdims: 1 }),
        node('Sub', ['sum', 'half'], ['small']),
        node('Resize', ['small', 'region', 'factors'], ['mask'], {
          mode: 'nearest',
          coordinate_transformation_mode: 'asymmetric',
          nearest_mode: 'floor',
        }),
        node('Abs', ['mask'], ['everything']),
        node('Neg', ['everything'], ['nothing']),
        node('Concat', ['nothing', 'mask', 'everything'], ['masks'], { axis: 1 }),
        node('Unsqueeze', ['masks', 'first'], ['pred_masks']),
        node('Identity', ['scores'], ['iou_scores']),
      ],
    }),
  };
};
