/** Models for pictures, with results that can be worked out by hand. */
import { constant, json, model, node, value } from './onnx';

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
