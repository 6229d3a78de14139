/** Writes tiny ONNX models, with the inputs and outputs of the large ones that the program downloads. */
import onnxProto from 'onnx-proto';

const { onnx } = onnxProto;

export const FLOAT = 1;
export const INT64 = 7;
export const BOOL = 9;

export type Dimensions = readonly (number | string)[];

/** An input or an output; names stand for lengths that vary. */
export function value(name: string, dims: Dimensions, elemType = FLOAT) {
  const dim = dims.map((size) => (typeof size === 'string' ? { dimParam: size } : { dimValue: size }));
  return { name, type: { tensorType: { elemType, shape: { dim } } } };
}

/** A constant. */
export function constant(
  name: string,
  dims: readonly number[],
  data: Float32Array | readonly number[] | BigInt64Array,
) {
  const values = data instanceof BigInt64Array || data instanceof Float32Array ? data : Float32Array.from(data);
  return {
    name,
    dims: [...dims],
    dataType: values instanceof BigInt64Array ? INT64 : FLOAT,
    rawData: new Uint8Array(values.buffer, values.byteOffset, values.byteLength),
  };
}

export const whole = (...values: number[]) => BigInt64Array.from(values.map(BigInt));

type Attribute = number | string | readonly number[];

function attribute(name: string, given: Attribute) {
  if (typeof given === 'string') return { name, type: 3, s: new TextEncoder().encode(given) };
  if (typeof given === 'number') return { name, type: 2, i: given };
  return { name, type: 7, ints: [...given] };
}

export function node(
  opType: string,
  input: readonly string[],
  output: readonly string[],
  attributes: Readonly<Record<string, Attribute>> = {},
) {
  return {
    opType,
    input: [...input],
    output: [...output],
    attribute: Object.entries(attributes).map(([name, given]) => attribute(name, given)),
  };
}

export interface Graph {
  inputs: ReturnType<typeof value>[];
  outputs: ReturnType<typeof value>[];
  constants?: ReturnType<typeof constant>[];
  nodes: ReturnType<typeof node>[];
}

export function model({ inputs, outputs, constants = [], nodes }: Graph): Buffer {
  const made = onnx.ModelProto.create({
    irVersion: 8,
    opsetImport: [{ domain: '', version: 17 }],
    graph: { name: 'graph', input: inputs, output: outputs, node: nodes, initializer: constants },
  });
  return Buffer.from(onnx.ModelProto.encode(made).finish());
}

/** One of the files that lie beside a model. */
export const json = (content: object) => Buffer.from(JSON.stringify(content));

export interface TextModel {
  tokenizer: object;
  tokenizerConfig: object;
  config: object;
  generation: object;
  encoder: Buffer;
  decoder: Buffer;
}

/** The files of a model that writes text, by path inside its folder. */
export function textModelFiles(given: TextModel): Record<string, Buffer> {
  return {
    'tokenizer.json': json(given.tokenizer),
    'tokenizer_config.json': json(given.tokenizerConfig),
    'config.json': json(given.config),
    'generation_config.json': json(given.generation),
    'onnx/encoder_model_quantized.onnx': given.encoder,
    'onnx/decoder_model_merged_quantized.onnx': given.decoder,
  };
}
