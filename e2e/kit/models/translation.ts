/** A translation model that knows two words: "hello world" becomes "hola mundo". */
import { BOOL, constant, INT64, model, node, textModelFiles, value, whole } from './onnx';

/**
 * A word's number is its place here, and SPECIAL, PAD, TABLE and the numbers in the tokenizer all
 * rely on it: a new word in the middle would shift them. TABLE needs one entry for each word.
 */
const WORDS = ['</s>', '<unk>', '▁hello', '▁world', '▁hola', '▁mundo', '<pad>'];
const SPECIAL = [0, 1, 6];
const PAD = 6;
/** What each word becomes. */
const TABLE = [0, 1, 4, 5, 4, 5, 0];

/**
 * Used both ways: "hello world" becomes "▁hello▁world" before the lookup, and the marks become
 * spaces again afterwards. The mark is also put before the first word, which would not be found
 * without it.
 */
const spaces = { type: 'Metaspace', replacement: '▁', add_prefix_space: true, prepend_scheme: 'always' };

/**
 * The template puts the end behind the text, so "hello world" is 2, 3, 0. The decoder needs that
 * 0, as it is what makes it stop. Words outside the list become 1, <unk>.
 */
const tokenizer = {
  version: '1.0',
  truncation: null,
  padding: null,
  added_tokens: SPECIAL.map((id) => ({
    id,
    content: WORDS[id],
    special: true,
    single_word: false,
    lstrip: false,
    rstrip: false,
    normalized: false,
  })),
  normalizer: null,
  pre_tokenizer: spaces,
  post_processor: {
    type: 'TemplateProcessing',
    single: [{ Sequence: { id: 'A', type_id: 0 } }, { SpecialToken: { id: '</s>', type_id: 0 } }],
    pair: [],
    special_tokens: { '</s>': { id: '</s>', ids: [0], tokens: ['</s>'] } },
  },
  decoder: spaces,
  model: { type: 'Unigram', unk_id: 1, vocab: WORDS.map((word, id) => [word, SPECIAL.includes(id) ? 0 : -1]) },
};

const tokenizerConfig = {
  tokenizer_class: 'MarianTokenizer',
  model_max_length: 512,
  eos_token: '</s>',
  unk_token: '<unk>',
  pad_token: '<pad>',
};

/**
 * Generation starts from the padding token, and this first token is not among the words said. The
 * same object serves as the generation settings.
 */
const tokens = { eos_token_id: 0, pad_token_id: PAD, decoder_start_token_id: PAD };

/**
 * Width, layers and heads are all 1, to fit the encoder's last axis and the single pair of
 * memories in the decoder.
 */
const config = {
  ...tokens,
  model_type: 'marian',
  architectures: ['MarianMTModel'],
  is_encoder_decoder: true,
  vocab_size: WORDS.length,
  d_model: 1,
  encoder_layers: 1,
  encoder_attention_heads: 1,
  decoder_layers: 1,
  decoder_attention_heads: 1,
};

/** Hands the words on as they are. */
const encoder = () =>
  model({
    inputs: [value('input_ids', ['b', 's'], INT64), value('attention_mask', ['b', 's'], INT64)],
    outputs: [value('last_hidden_state', ['b', 's', 1])],
    constants: [constant('axis2', [1], whole(2))],
    nodes: [
      node('Cast', ['input_ids'], ['numbers'], { to: 1 }),
      node('Unsqueeze', ['numbers', 'axis2'], ['last_hidden_state']),
    ],
  });

/** Says the word that stands where it has come to: as many as it has said lie in its memory. */
function decoder(): Buffer {
  const past = ['decoder.key', 'decoder.value', 'encoder.key', 'encoder.value'];
  // The length of the memory picks the word, not the token that comes in. For 2, 3, 0 the first
  // run finds 0 entries, reads 2 and says 4, "hola"; the second finds 1, reads 3 and says 5,
  // "mundo"; the third finds 2 and reads 0, the end. Each run adds its tokens to the memory, so
  // this holds only with one token a run: the logits have a single position, and two tokens at
  // once would skip a word. The place must also lie within the encoder's output, or the lookup
  // fails.
  return model({
    inputs: [
      value('input_ids', ['b', 's'], INT64),
      value('encoder_hidden_states', ['b', 'e', 1]),
      ...past.map((name) => value(`past_key_values.0.${name}`, ['b', 1, name.startsWith('d') ? 'p' : 'q', 1])),
      value('use_cache_branch', [1], BOOL),
    ],
    outputs: [
      value('logits', ['b', 's', WORDS.length]),
      ...past.map((name) => value(`present.0.${name}`, ['b', 1, name.startsWith('d') ? 'p2' : 'q2', 1])),
    ],
    constants: [
      constant('table', [WORDS.length], whole(...TABLE)),
      constant('size', [], whole(WORDS.length)),
      constant('offAndOn', [2], [0, 20]),
      constant('third', [], whole(2)),
      constant('axes13', [2], whole(1, 3)),
    ],
    nodes: [
      node('Shape', ['past_key_values.0.decoder.key'], ['shape']),
      node('Gather', ['shape', 'third'], ['said']),
      node('Gather', ['encoder_hidden_states', 'said'], ['heard'], { axis: 1 }),
      node('Cast', ['heard'], ['word'], { to: INT64 }),
      node('Gather', ['table', 'word'], ['chosen']),
      node('OneHot', ['chosen', 'size', 'offAndOn'], ['logits'], { axis: -1 }),
      node('Cast', ['input_ids'], ['numbers'], { to: 1 }),
      node('Unsqueeze', ['numbers', 'axes13'], ['seen']),
      node('Concat', ['past_key_values.0.decoder.key', 'seen'], ['present.0.decoder.key'], { axis: 2 }),
      node('Concat', ['past_key_values.0.decoder.value', 'seen'], ['present.0.decoder.value'], { axis: 2 }),
      node('Identity', ['seen'], ['present.0.encoder.key']),
      node('Identity', ['seen'], ['present.0.encoder.value']),
    ],
  });
}

/** By path inside the model's folder. */
export function translationModel(): Record<string, Buffer> {
  // Encoder and decoder agree on plain word numbers as hidden states: the one casts them to
  // floats, the other back to integers for its table.
  return textModelFiles({
    tokenizer,
    tokenizerConfig,
    config,
    generation: tokens,
    encoder: encoder(),
    decoder: decoder(),
  });
}
