// @ts-nocheck It has only what the program uses, and no types.
// Stands in for the runtime in tests: it keeps what the program hands it, and is ready when `becomeReady` is called.
const { EventEmitter } = require('node:events');

let becomeReady = () => {};
const ready = new Promise((resolve) => {
  becomeReady = resolve;
});

/** What the program has set up. */
const given = { windows: [], messages: [], menu: [], answer: null, capture: null };

const app = Object.assign(new EventEmitter(), {
  isPackaged: true,
  userAgentFallback: 'Mozilla/5.0 Chrome/150 Electron/45.0',
  getName: () => 'Velmoran',
  getVersion: () => '1.2.3',
  getPath: () => __dirname,
  getAppPath: () => __dirname,
  setAppUserModelId() {},
  requestSingleInstanceLock: () => true,
  setAsDefaultProtocolClient() {},
  whenReady: () => ready,
  quit() {},
  exit: (code) => process.exit(code),
});

class BrowserWindow extends EventEmitter {
  webContents = Object.assign(new EventEmitter(), { setWindowOpenHandler() {} });
  constructor(options) {
    super();
    this.options = options;
  }
  async loadURL(address) {
    given.windows.push({ address, ...this.options });
  }
}

const defaultSession = Object.assign(new EventEmitter(), {
  cookies: { get: async () => [] },
  protocol: {
    handle: (_, answer) => {
      given.answer = answer;
    },
  },
  setPermissionRequestHandler() {},
  setPermissionCheckHandler() {},
  setDisplayMediaRequestHandler: (ask) => {
    given.capture = ask;
  },
});

module.exports = {
  given,
  becomeReady,
  app,
  BrowserWindow,
  session: { defaultSession, fromPartition: () => defaultSession },
  ipcMain: { handle() {} },
  shell: {},
  desktopCapturer: { getSources: async () => [{ id: 'screen:0', name: 'Screen' }] },
  // Nobody can reach the site.
  net: {
    request() {
      const request = Object.assign(new EventEmitter(), {
        setHeader() {},
        abort() {},
        end: () => request.emit('error', new Error('offline')),
      });
      return request;
    },
  },
  // Each question is closed without an answer.
  dialog: {
    async showMessageBox(_, { message, cancelId }) {
      given.messages.push(message);
      return { response: cancelId };
    },
  },
  Menu: {
    buildFromTemplate: (menu) => menu,
    setApplicationMenu: (menu) => {
      given.menu = menu;
    },
  },
};
