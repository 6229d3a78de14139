/** What the writer and the reader of ZIP archives both know. */

/** The plain form counts entries in 16 bits and bytes in 32. The highest value says: see the large form. */
export const MOST_ENTRIES = 0xffff;
export const MOST_BYTES = 0xffffffff;
/** The extra field that holds what is too large for a header. */
export const LARGE_FIELD = 1;

/** How the records begin: an entry, its line in the directory, and what ends the archive, the last two of the large form. */
export const LOCAL = 0x04034b50;
export const DIRECTORY = 0x02014b50;
export const END = 0x06054b50;
export const LARGE_END = 0x06064b50;
export const LOCATOR = 0x07064b50;
