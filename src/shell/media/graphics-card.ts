/** Whether pictures are drawn by a graphics card, or by the processor in its place, which is many times slower. */

const STAND_INS = /swiftshader|llvmpipe|softpipe|basic render/i;

let has: boolean | undefined;

export function hasGraphicsCard(): boolean {
  has ??= findCard();
  return has;
}

function findCard(): boolean {
  const gl = new OffscreenCanvas(1, 1).getContext('webgl2');
  if (!gl) return false;
  const names = gl.getExtension('WEBGL_debug_renderer_info');
  const name = String(gl.getParameter(names ? names.UNMASKED_RENDERER_WEBGL : gl.RENDERER));
  // Browsers allow few contexts at a time.
  gl.getExtension('WEBGL_lose_context')?.loseContext();
  return !STAND_INS.test(name);
}
