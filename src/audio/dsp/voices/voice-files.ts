/** How each voice sounds, for the model that speaks: half a megabyte each, fetched when it is chosen. */
const files = import.meta.glob<string>('/node_modules/kokoro-js/voices/[abefhip][fm]_*.bin', {
  query: '?url',
  import: 'default',
  eager: true,
});

/** Addresses by the voices' names. */
export const voiceFiles: Readonly<Record<string, string>> = Object.fromEntries(
  Object.entries(files).map(([path, address]) => [path.replace(/^.*\/|\.bin$/g, ''), address]),
);
