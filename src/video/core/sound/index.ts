/** The project's sound: rendering, mixing, volume lines, meter, beats. */
export {};
