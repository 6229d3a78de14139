/** How words are compared that people type, that they may mean, and that designs are tagged with. */
import { plainLetters } from '../../../shell';

/** Apostrophes count within words: "mother's day". */
const SIGNS = /[^\p{L}\p{N}']+|(?<![\p{L}\p{N}])'|'(?![\p{L}\p{N}])/gu;

/** Plain letters, with a single blank for all signs: "#Sale/Black-Friday" is "sale black friday". */
export const searchedLetters = (text: string): string => plainLetters(text).replace(SIGNS, ' ').trim();

/** The same for each part of a list with commas. */
export const searchedList = (texts: string): string[] => texts.split(', ').map(searchedLetters);
