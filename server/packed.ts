/** Scripts, styles and pages are compressed once, by the build. Each form lies beside its file. */

/** The best one first. */
export const PACKED_FORMS = [
  { encoding: 'br', ending: '.br' },
  { encoding: 'gzip', ending: '.gz' },
] as const;

/** Anything else is compressed already, or is read in parts. */
export const isPackable = (name: string): boolean =>
  /\.(?:html|m?js|css|json|webmanifest|svg|txt|xml)$/.test(name);
