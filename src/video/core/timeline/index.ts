/** The timeline and the media bin, and all that the pointer does there. */
export {};
