interface Adapter {
  readonly isFallbackAdapter?: boolean;
  readonly info?: { readonly isFallbackAdapter?: boolean };
}

/** Whether models can run on a graphics card; one that is only imitated is slower than the processor. */
export async function hasGpu(): Promise<boolean> {
  const { gpu } = navigator as { gpu?: { requestAdapter(): Promise<Adapter | null> } };
  const adapter = await gpu?.requestAdapter().catch(() => null);
  return Boolean(adapter && !(adapter.isFallbackAdapter ?? adapter.info?.isFallbackAdapter));
}

/** Opens a model on the graphics card where there is one, and else on the processor. */
export async function onBestDevice<T>(open: (device: 'webgpu' | 'wasm') => Promise<T>): Promise<T> {
  return (await hasGpu()) ? open('webgpu').catch(() => open('wasm')) : open('wasm');
}
