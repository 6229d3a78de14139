/** Runs before each page in a context of its own; only the site's own pages get the bridge. */
import { contextBridge, ipcRenderer, webFrame } from 'electron';
import { makeBridge } from '../page/bridge.js';
import tokenShim from '../page/token-shim.js?raw';
import { isOurs } from '../rules';

if (isOurs(location.href)) {
  const invoke = (channel: string, argument?: unknown) => ipcRenderer.invoke(channel, argument);
  contextBridge.exposeInMainWorld('velmoranDesktop', makeBridge(process.platform, invoke));
  webFrame.executeJavaScript(tokenShim).catch(() => {});
}
