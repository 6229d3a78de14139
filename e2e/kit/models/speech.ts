/**
 * A speech model that hears "hello brave new world." in any sound, its words at 0.42, 0.84, 1.30 and 1.78 s; "hallo" when
 * it is told that the language is German. Its files are those of the model that tells the time of every word.
 */
import { BOOL, constant, INT64, json, model, node, textModelFiles, value, whole } from './onnx';

/**
 * Numbers of tokens follow from the order of these lists: "!" is 0, the words are 1 to 5, "hallo"
 * is 6, the special tokens are 7 to 16 and the times begin at 17, which makes 1,518 in all. The
 * decoder counts on the words beginning at 1. "Ġ" stands for the space before a word.
 */
const WORDS = ['Ġhello', 'Ġbrave', 'Ġnew', 'Ġworld', '.'];
const HALLO = WORDS.length + 1;
const SPECIAL = [
  '<|endoftext|>',
  '<|startoftranscript|>',
  '<|en|>',
  '<|de|>',
  '<|translate|>',
  '<|transcribe|>',
  '<|startoflm|>',
  '<|startofprev|>',
  '<|nospeech|>',
  '<|notimestamps|>',
];
/** One token for every 20 ms of 30 s. */
const TIMES = 1501;
/**
 * Half of the 3,000 feature frames, as the encoder keeps every second one. There is one more time
 * token than frames, because both 0.00 and 30.00 have one.
 */
const FRAMES = 1500;

const vocabulary = Object.fromEntries(['!', ...WORDS, 'Ġhallo'].map((word, id) => [word, id]));
const firstSpecial = HALLO + 1;
const id = Object.fromEntries(SPECIAL.map((token, i) => [token, firstSpecial + i])) as Record<string, number>;
const firstTime = firstSpecial + SPECIAL.length;
const SIZE = firstTime + TIMES;

const end = id['<|endoftext|>']!;

/**
 * The times run from <|0.00|> to <|30.00|>. They are not marked as special, unlike the control
 * tokens, and toFixed hides the rounding errors of i * 0.02.
 */
const addedTokens = [
  ...SPECIAL.map((content) => [id[content], content, true] as const),
  ...Array.from({ length: TIMES }, (_, i) => [firstTime + i, `<|${(i * 0.02).toFixed(2)}|>`, false] as const),
].map(([token, content, special]) => ({
  id: token,
  content,
  special,
  single_word: false,
  lstrip: false,
  rstrip: false,
  normalized: false,
}));

const byteLevel = { type: 'ByteLevel', trim_offsets: true, use_regex: true };

/**
 * Without merges, text is not put together into these words; the vocabulary serves to turn the
 * decoder's numbers back into text.
 */
const tokenizer = {
  version: '1.0',
  truncation: null,
  padding: null,
  added_tokens: addedTokens,
  normalizer: null,
  pre_tokenizer: { ...byteLevel, add_prefix_space: false },
  post_processor: null,
  decoder: { ...byteLevel, add_prefix_space: true },
  model: {
    type: 'BPE',
    dropout: null,
    unk_token: '<|endoftext|>',
    continuing_subword_prefix: '',
    end_of_word_suffix: '',
    fuse_unk: false,
    byte_fallback: false,
    vocab: vocabulary,
    merges: [],
  },
};

const tokenizerConfig = {
  tokenizer_class: 'WhisperTokenizer',
  model_max_length: 1024,
  bos_token: '<|endoftext|>',
  eos_token: '<|endoftext|>',
  unk_token: '<|endoftext|>',
  pad_token: '<|endoftext|>',
};

/**
 * 30 s at 16,000 samples a second are 480,000 samples, and a hop of 160 makes 3,000 frames of
 * them: just the length that the encoder takes.
 */
const preprocessor = {
  feature_extractor_type: 'WhisperFeatureExtractor',
  processor_class: 'WhisperProcessor',
  chunk_length: 30,
  feature_size: 80,
  hop_length: 160,
  n_fft: 400,
  n_samples: 480_000,
  nb_max_frames: 3000,
  padding_side: 'right',
  padding_value: 0,
  return_attention_mask: false,
  sampling_rate: 16_000,
};

const tokens = {
  eos_token_id: end,
  bos_token_id: end,
  pad_token_id: end,
  decoder_start_token_id: id['<|startoftranscript|>'],
};

/**
 * The shape has to agree with the models below: one layer with one head, as there is only a
 * past_key_values.0 with a head axis of 1, and a width of 4, as the encoder cuts its features to
 * that.
 */
const config = {
  ...tokens,
  model_type: 'whisper',
  architectures: ['WhisperForConditionalGeneration'],
  is_encoder_decoder: true,
  vocab_size: SIZE,
  d_model: 4,
  encoder_layers: 1,
  encoder_attention_heads: 1,
  decoder_layers: 1,
  decoder_attention_heads: 1,
  num_mel_bins: 80,
  max_source_positions: FRAMES,
  max_target_positions: 448,
  median_filter_width: 7,
};

/**
 * The only alignment head is head 0 of layer 0, whose attention the decoder answers as
 * cross_attentions.0. The first time may be at most 50 * 0.02 = 1 s; the decoder begins with 0.00.
 */
const generation = {
  ...tokens,
  alignment_heads: [[0, 0]],
  is_multilingual: true,
  lang_to_id: { '<|en|>': id['<|en|>'], '<|de|>': id['<|de|>'] },
  task_to_id: { transcribe: id['<|transcribe|>'], translate: id['<|translate|>'] },
  no_timestamps_token_id: id['<|notimestamps|>'],
  max_initial_timestamp_index: 50,
  max_length: 448,
  return_timestamps: false,
  suppress_tokens: [],
  begin_suppress_tokens: [],
};

/**
 * Only brings the features into the expected shape: every second frame, and the first 4 of 80
 * bands. No node of the decoder reads the result, which is why any sound gives the same words.
 */
const encoder = () =>
  model({
    inputs: [value('input_features', ['b', 80, 3000])],
    outputs: [value('last_hidden_state', ['b', FRAMES, 4])],
    constants: [
      constant('from', [2], whole(0, 0)),
      constant('to', [2], whole(3000, 4)),
      constant('axes', [2], whole(1, 2)),
      constant('steps', [2], whole(2, 1)),
    ],
    nodes: [
      node('Transpose', ['input_features'], ['turned'], { perm: [0, 2, 1] }),
      node('Slice', ['turned', 'from', 'to', 'axes', 'steps'], ['last_hidden_state']),
    ],
  });

/** What it takes the sound for, when nobody has told it. */
type Language = 'en' | 'de';

/** Each token leads to one next token, and looks at one moment of the sound. */
function decoder(language: Language): Buffer {
  // The order matters: everything leads to the end at first, then the special tokens lead to time
  // 0.00, and the lines after that replace single entries. With times, the path is 17 (0.00), 1,
  // 2, 3, 4, 5, 167 (3.00) and 7, the end; after <|notimestamps|> it starts at 1 directly.
  const next = new BigInt64Array(SIZE).fill(BigInt(end));
  for (const token of SPECIAL) next[id[token]!] = BigInt(firstTime);
  next[id['<|startoftranscript|>']!] = BigInt(id[`<|${language}|>`]!);
  next[id['<|notimestamps|>']!] = 1n;
  next[firstTime] = 1n;
  for (let word = 1; word < WORDS.length; word++) next[word] = BigInt(word + 1);
  next[WORDS.length] = BigInt(firstTime + 150);
  // Only the first word differs in German: from "hallo" the path goes on to "brave".
  next[HALLO] = 2n;
  const looksAt = new Float32Array(SIZE);
  // Word tokens peak at frames 25, 50, 75, 100 and 125, half a second apart. "hallo" shares the
  // place of "hello", and a time token looks at its own frame.
  for (const i of WORDS.keys()) looksAt[i + 1] = 25 + 25 * i;
  looksAt[HALLO] = 25;
  for (let i = 0; i < TIMES; i++) looksAt[firstTime + i] = i;
  const past = ['decoder.key', 'decoder.value', 'encoder.key', 'encoder.value'];
  // The decoder's memory collects the numbers of all tokens so far, because later runs may bring
  // only the newest one. If <|de|> (10) is anywhere in it, a planned 1 becomes 6; the maximum goes
  // over the whole batch, so one German row counts for all. The chosen token gets 20 and the rest
  // 0. Attention falls off evenly from its peak: 50 frames away the score is -1, about 0.37 of the
  // peak's weight. The encoder's entries are filled just to have something of the right rank.
  return model({
    inputs: [
      value('input_ids', ['b', 's'], INT64),
      value('encoder_hidden_states', ['b', FRAMES, 4]),
      ...past.map((name) => value(`past_key_values.0.${name}`, ['b', 1, name.startsWith('d') ? 'p' : 'q', 1])),
      value('use_cache_branch', [1], BOOL),
    ],
    outputs: [
      value('logits', ['b', 's', SIZE]),
      ...past.map((name) => value(`present.0.${name}`, ['b', 1, name.startsWith('d') ? 'p2' : 'q2', 1])),
      value('cross_attentions.0', ['b', 1, 's', FRAMES]),
    ],
    constants: [
      constant('next', [SIZE], next),
      constant('size', [], whole(SIZE)),
      constant('offAndOn', [2], [0, 20]),
      constant('looksAt', [SIZE], looksAt),
      constant(
        'frames',
        [FRAMES],
        Float32Array.from({ length: FRAMES }, (_, i) => i),
      ),
      constant('axis1', [1], whole(1)),
      constant('axis2', [1], whole(2)),
      constant('axes13', [2], whole(1, 3)),
      constant('narrow', [], [-0.02]),
      constant('german', [], [id['<|de|>']!]),
      constant('hello', [], whole(1)),
      constant('hallo', [], whole(HALLO)),
    ],
    nodes: [
      node('Gather', ['next', 'input_ids'], ['planned']),
      node('Cast', ['input_ids'], ['numbers'], { to: 1 }),
      node('Unsqueeze', ['numbers', 'axes13'], ['seen']),
      node('Concat', ['past_key_values.0.decoder.key', 'seen'], ['present.0.decoder.key'], { axis: 2 }),
      node('Concat', ['past_key_values.0.decoder.value', 'seen'], ['present.0.decoder.value'], { axis: 2 }),
      node('Equal', ['present.0.decoder.key', 'german'], ['isGerman']),
      node('Cast', ['isGerman'], ['told'], { to: 1 }),
      node('ReduceMax', ['told'], ['toldOnce'], { keepdims: 0 }),
      node('Cast', ['toldOnce'], ['inGerman'], { to: BOOL }),
      node('Equal', ['planned', 'hello'], ['isHello']),
      node('And', ['isHello', 'inGerman'], ['isHallo']),
      node('Where', ['isHallo', 'hallo', 'planned'], ['chosen']),
      node('OneHot', ['chosen', 'size', 'offAndOn'], ['logits'], { axis: -1 }),
      node('Identity', ['seen'], ['present.0.encoder.key']),
      node('Identity', ['seen'], ['present.0.encoder.value']),
      node('Gather', ['looksAt', 'input_ids'], ['peak']),
      node('Unsqueeze', ['peak', 'axis2'], ['peaks']),
      node('Sub', ['frames', 'peaks'], ['difference']),
      node('Abs', ['difference'], ['distance']),
      node('Mul', ['distance', 'narrow'], ['score']),
      node('Softmax', ['score'], ['attention'], { axis: -1 }),
      node('Unsqueeze', ['attention', 'axis1'], ['cross_attentions.0']),
    ],
  });
}

/** By path inside the model's folder. */
export function speechModel(language: Language = 'en'): Record<string, Buffer> {
  // The language is built into the decoder alone, as what follows <|startoftranscript|>. A prompt
  // that holds <|de|> gets "hallo" from either variant.
  return {
    ...textModelFiles({
      tokenizer,
      tokenizerConfig,
      config,
      generation,
      encoder: encoder(),
      decoder: decoder(language),
    }),
    'preprocessor_config.json': json(preprocessor),
  };
}
