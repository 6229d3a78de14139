/** What the decoder of RAW files is told. */

/** As the camera saw the colours, in linear light, with nothing made brighter. */
export const LINEAR: object = {
  useCameraWb: true,
  outputBps: 16,
  noAutoBright: true,
  // All six are read, whatever its types say.
  gamm: [1, 1, 0, 0, 0, 0],
  highlight: 2,
  userQual: 3,
  outputColor: 1,
  useCameraMatrix: 1,
};
