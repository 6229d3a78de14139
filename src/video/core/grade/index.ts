/** Colour: the GPU pass that every graded picture goes through, curves and colour tables. */
export {};
