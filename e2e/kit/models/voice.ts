/** A voice that says a tone: 50 ms for each sound of the text, in 24,000 samples a second. */
import { constant, INT64, json, model, node, value, whole } from './onnx';

/**
 * Both voices number their sounds by their order in this string, each in its own way: ";" is 1 in
 * the tokenizer and 3 in the map of the single file.
 */
const SOUNDS =
  ';:,.!?—…"()“” ̃ʣʥʦʨᵝꭧAIOQSTWYᵊabcdefhijklmnopqrstuvwxyzɑɐɒæβɔɕçɖðʤəɚɛɜɟɡɥɨɪʝɯɰŋɳɲɴøɸθœɹɾɻʁɽʂʃʈʧʊʋʌɣɤχʎʒʔˈˌːʰʲ↓→↗↘ᵻ';
/**
 * Start, end, padding and unknown sound in one, so a sound that is not in the list still gets its
 * 50 ms of tone.
 */
const EDGE = '$';
const SAMPLES_EACH = 1200;

function tokenizer() {
  // The edge comes first to get number 0, which the template below names outright. The set drops
  // repeated sounds before they are counted, so the numbers have no gaps.
  const vocab = Object.fromEntries([...new Set([EDGE, ...SOUNDS])].map((sound, id) => [sound, id]));
  const edge = { SpecialToken: { id: EDGE, type_id: 0 } };
  return {
    version: '1.0',
    added_tokens: [],
    normalizer: null,
    pre_tokenizer: { type: 'Split', pattern: { Regex: '' }, behavior: 'Isolated', invert: false },
    post_processor: {
      type: 'TemplateProcessing',
      single: [edge, { Sequence: { id: 'A', type_id: 0 } }, edge],
      pair: [],
      special_tokens: { [EDGE]: { id: EDGE, ids: [0], tokens: [EDGE] } },
    },
    decoder: null,
    model: { type: 'WordLevel', vocab, unk_token: EDGE },
  };
}

/** The files of its folder. */
export function toneVoice(): Record<string, Buffer> {
  // A period of 60 samples is 400 Hz, and 1,200 samples hold exactly 20 periods, so the pieces
  // join without a click. In the model the numbers are multiplied by 0 and only their count
  // remains: [1, n, 1] plus [1, 1, 1200] gives n copies of the tone, laid end to end by the
  // reshape. No node reads style or speed, so neither changes the sound.
  const tone = Float32Array.from({ length: SAMPLES_EACH }, (_, i) => 0.3 * Math.sin((2 * Math.PI * i) / 60));
  return {
    'config.json': json({ model_type: 'style_text_to_speech_2' }),
    'tokenizer.json': json(tokenizer()),
    'tokenizer_config.json': json({
      tokenizer_class: 'PreTrainedTokenizerFast',
      model_max_length: 512,
      unk_token: EDGE,
      pad_token: EDGE,
    }),
    'onnx/model_quantized.onnx': model({
      inputs: [value('input_ids', [1, 'sounds'], INT64), value('style', [1, 256]), value('speed', [1])],
      outputs: [value('waveform', [1, 'samples'])],
      constants: [
        constant('tone', [1, 1, SAMPLES_EACH], tone),
        constant('row', [2], whole(1, -1)),
        constant('nothing', [], [0]),
        constant('last', [1], whole(2)),
      ],
      nodes: [
        node('Cast', ['input_ids'], ['numbers'], { to: 1 }),
        node('Mul', ['numbers', 'nothing'], ['silence']),
        node('Unsqueeze', ['silence', 'last'], ['each']),
        node('Add', ['each', 'tone'], ['tones']),
        node('Reshape', ['tones', 'row'], ['waveform']),
      ],
    }),
  };
}

/** The same as a file of its own, which also needs to be told its sounds' numbers. */
export function toneVoiceFile(name: string): Record<string, Buffer> {
  // The same samples as in toneVoice, so both voices sound alike for equally many numbers; here
  // the answer has four axes instead of two.
  const tone = Float32Array.from({ length: SAMPLES_EACH }, (_, i) => 0.3 * Math.sin((2 * Math.PI * i) / 60));
  // Numbers 0 to 2 belong to "_", "^" and "$" in the map below, so the sounds begin at 3. Each
  // number stands in a list, as the map's other entries do.
  const letters = [...new Set(SOUNDS)].map((sound, i) => [sound, [i + 3]] as const);
  return {
    [`${name}.onnx`]: model({
      inputs: [value('input', [1, 'sounds'], INT64), value('input_lengths', [1], INT64), value('scales', [3])],
      outputs: [value('output', [1, 1, 1, 'samples'])],
      constants: [
        constant('tone', [1, 1, SAMPLES_EACH], tone),
        constant('shape', [4], whole(1, 1, 1, -1)),
        constant('nothing', [], [0]),
        constant('last', [1], whole(2)),
      ],
      nodes: [
        node('Cast', ['input'], ['numbers'], { to: 1 }),
        node('Mul', ['numbers', 'nothing'], ['silence']),
        node('Unsqueeze', ['silence', 'last'], ['each']),
        node('Add', ['each', 'tone'], ['tones']),
        node('Reshape', ['tones', 'shape'], ['output']),
      ],
    }),
    [`${name}.onnx.json`]: json({
      audio: { sample_rate: 24_000 },
      espeak: { voice: 'de' },
      inference: { noise_scale: 0.667, length_scale: 1, noise_w: 0.8 },
      num_speakers: 1,
      phoneme_id_map: Object.fromEntries([['_', [0]], ['^', [1]], ['$', [2]], ...letters]),
    }),
  };
}
