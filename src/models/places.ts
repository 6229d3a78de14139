/** Where the large models lie. They are fetched on first use; a build can name other places. */

const set: Partial<Record<string, string>> = import.meta.env ?? {};

/** Noise removal: the folder of "deepfilter.onnx" and "deepfilter-auxiliary.bin". */
export const DFN_MODEL_BASE = set['VITE_DFN_MODEL_BASE'] ?? '/models/deepfilter/';
/** The vocals of a song: what stands before ".onnx" and ".onnx.data". */
export const VOCAL_MODEL_BASE = set['VITE_VOCAL_MODEL_BASE'] ?? '/models/vocals/duality_student_core_t1100';
/** Speech: a hub of models, each in a folder of its own. */
export const MODEL_HUB = set['VITE_MODEL_HUB'] ?? 'https://huggingface.co/';
