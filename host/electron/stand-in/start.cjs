// @ts-nocheck The program's file lies beside it only once that is packed.
// Starts a packed program as the runtime does, which is ready only when the program's file has been loaded whole, and
// tells as JSON what came of it.
const { given, becomeReady } = require('electron');

async function until(isSo) {
  while (!isSo()) await new Promise((resolve) => setImmediate(resolve));
}

async function start() {
  await import('./main.cjs');
  becomeReady();
  await until(() => given.windows.length > 0);
  const [window] = given.windows;
  const page = await given.answer(new Request(window.address));
  const captured = await new Promise((resolve) => given.capture({ audioRequested: true }, resolve));
  const help = given.menu.find(({ label }) => label === 'Help');
  help.submenu.find(({ label }) => label === 'Check for updates').click();
  await until(() => given.messages.length === 2);
  console.log(JSON.stringify({ window, page: await page.text(), captured, messages: given.messages }));
  process.exit(0);
}

void start();
