/** The picture, playing it, its handles and the keyboard. */
export {};
