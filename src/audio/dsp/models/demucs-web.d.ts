/**
 * Types for the part of the stem library that jobs.ts uses: a processor is made, given a model's
 * bytes, then asked to part left and right into four pairs.
 */
declare module 'demucs-web' {
  interface Channels {
    left: Float32Array<ArrayBuffer>;
    right: Float32Array<ArrayBuffer>;
  }

  export const CONSTANTS: { readonly SAMPLE_RATE: number; readonly DEFAULT_MODEL_URL: string };

  export class DemucsProcessor {
    constructor(options: { ort: object; sessionOptions?: object });
    onProgress: (state: { progress: number }) => void;
    loadModel(model: ArrayBuffer): Promise<unknown>;
    separate(
      left: Float32Array,
      right: Float32Array,
    ): Promise<Record<'vocals' | 'drums' | 'bass' | 'other', Channels>>;
  }
}
