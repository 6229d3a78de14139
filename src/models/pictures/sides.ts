/** Of the squares that the models see. */
export const CUTOUT_SIDE = 1024;
export const ERASER_SIDE = 512;
