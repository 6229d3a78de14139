/** Files that come in: their tables, exact frames, sound, and their way into the project. */
export {};
