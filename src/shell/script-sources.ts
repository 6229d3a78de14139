/**
 * The places of other companies from which the page may load scripts, for sign-in and file pickers. The page's
 * Content-Security-Policy is made of this list: the browser refuses all others.
 */
export const SCRIPT_SOURCES = [
  'https://www.dropbox.com/static/api/2/',
  'https://apis.google.com/',
  'https://accounts.google.com/gsi/',
] as const;

export type ForeignScript = `${(typeof SCRIPT_SOURCES)[number]}${string}`;
