/** The platform features that the editor depends on. */

export type SelfTestFeatures = Readonly<Record<string, boolean>>;

/**
 * The context is given up at once, because browsers keep only a limited number of them alive. The
 * object itself remains after that, so the comparison with null still holds.
 */
function hasWebGl2(): boolean {
  const context = document.createElement('canvas').getContext('webgl2');
  context?.getExtension('WEBGL_lose_context')?.loseContext();
  return context !== null;
}

export function selfTestFeatures(): SelfTestFeatures {
  // Both marks are optional: an absent `__canWebp` counts as no, an absent `__cfShim` as a native
  // canvas filter.
  const scope = globalThis as { __cfShim?: boolean; __canWebp?: boolean };
  // Tells only that a name exists, not that it works.
  const known = (...names: string[]) => Object.fromEntries(names.map((name) => [name, name in globalThis]));
  return {
    ...known(
      'VideoEncoder',
      'VideoDecoder',
      'AudioEncoder',
      'AudioDecoder',
      'OffscreenCanvas',
      'MediaRecorder',
    ),
    AudioWorklet: 'AudioWorkletNode' in globalThis,
    WebGL2: hasWebGl2(),
    WebGPU: 'gpu' in navigator,
    rVFC: 'requestVideoFrameCallback' in HTMLVideoElement.prototype,
    crossOriginIsolated,
    canvasFilterNative: !scope.__cfShim,
    webp: Boolean(scope.__canWebp),
  };
}

/** "avc1.640028:yes vp09.00.10.08:no". */
export const yesOrNo = (answers: SelfTestFeatures) =>
  Object.entries(answers)
    .map(([name, isThere]) => `${name}:${isThere ? 'yes' : 'no'}`)
    .join(' ');
