/** Where the large models lie. They are fetched on first use; a build can name other places. */

const set: Partial<Record<string, string>> = import.meta.env ?? {};

/** Noise removal: the folder of "deepfilter.onnx" and "deepfilter-auxiliary.bin". */
export const DFN_MODEL_BASE = set['VITE_DFN_MODEL_BASE'] ?? '/models/deepfilter/';
/** The vocals of a song: what stands before ".onnx" and ".onnx.data". */
export const VOCAL_MODEL_BASE = set['VITE_VOCAL_MODEL_BASE'] ?? '/models/vocals/duality_student_core_t1100';
/** Speech and translation: a hub of models, each in a folder of its own. */
export const MODEL_HUB = set['VITE_MODEL_HUB'] ?? 'https://huggingface.co/';
/** Translation: the folder of its models in the hub. */
export const TRANSLATION_MODELS = set['VITE_TRANSLATION_MODELS'] ?? 'Xenova/';
/** Voices of many languages, a file each: their folder in the hub. */
export const PIPER_VOICES = set['VITE_PIPER_VOICES'] ?? 'rhasspy/piper-voices/resolve/main/';
/** Who speaks when: stretches with one voice, and how voices sound. */
export const VOICE_SEGMENTS_MODEL =
  set['VITE_VOICE_SEGMENTS_MODEL'] ?? 'onnx-community/pyannote-segmentation-3.0';
export const VOICE_PRINT_MODEL =
  set['VITE_VOICE_PRINT_MODEL'] ?? 'onnx-community/wespeaker-voxceleb-resnet34-LM';
/** Pictures: cutting out what they show, filling in what was painted over, enlarging, making those between two. */
export const CUTOUT_MODEL = set['VITE_CUTOUT_MODEL'] ?? '/models/pictures/isnet-general-use.onnx';
export const ERASER_MODEL = set['VITE_ERASER_MODEL'] ?? '/models/pictures/lama_fp32.onnx';
export const UPSCALER_MODEL = set['VITE_UPSCALER_MODEL'] ?? '/models/pictures/real-esrgan-general-x4v3.onnx';
export const BETWEEN_MODEL = set['VITE_BETWEEN_MODEL'] ?? '/models/pictures/rife49-ensemble.onnx';
/** Finding the object at a point of a picture, as a model of the hub. */
export const OBJECT_MODEL = set['VITE_OBJECT_MODEL'] ?? 'Xenova/slimsam-77-uniform';
/** Enlarging photos, as a model of the hub. */
export const PHOTO_UPSCALER = set['VITE_PHOTO_UPSCALER'] ?? 'Xenova/swin2SR-classical-sr-x2-64';
/** Telling which picture fits some words, as a model of the hub. */
export const MATCHING_MODEL = set['VITE_MATCHING_MODEL'] ?? 'Xenova/clip-vit-base-patch32';
