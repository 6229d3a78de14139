/** Finished videos. */
export {};
