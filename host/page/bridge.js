// @ts-check
// What the site's own pages are offered as `velmoranDesktop`. Plain JavaScript, since one of the runtimes gives it to
// its pages as text.

/**
 * @param {string} platform
 * @param {(channel: string, argument?: unknown) => Promise<unknown>} invoke
 */
export function makeBridge(platform, invoke) {
  /** @param {unknown} error */
  const clean = (error) => {
    const message = String(error instanceof Error ? error.message : (error ?? ''));
    if (message.includes('cancel')) return new Error('cancelled');
    if (message.includes('timeout')) return new Error('timeout');
    return new Error(message.replace(/^Error invoking remote method '[^']*':\s*(Error:\s*)?/, ''));
  };
  /** @param {string} channel @param {unknown} [argument] */
  const ask = (channel, argument) =>
    invoke(channel, argument).catch((error) => {
      throw clean(error);
    });

  return {
    isDesktop: true,
    platform,
    version: () => invoke('wz:version'),
    signIn: () => ask('wz:signin'),
    /** @param {{ scope?: string, hint?: string }} [request] */
    googleToken: (request) => ask('wz:token', { scope: request?.scope, hint: request?.hint }),
    cancel: () => invoke('wz:cancel'),
    /** @param {unknown} address */
    openExternal: (address) => invoke('wz:open', String(address)),
  };
}
