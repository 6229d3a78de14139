/** Captions, voices and cuts that make themselves. */
export {};
