/** Chat, community, account: scripts of the site that stand beside the editor, and come when it is there and rests. */
import { listen, once, query } from '../base';
import { currentView } from './current-view';
import { pageRests } from './fetch-ahead';
import { views } from './views';

const load = (address: string) =>
  new Promise<void>((resolve) => {
    const script = Object.assign(document.createElement('script'), { type: 'module', src: address });
    // The editor needs none of them.
    script.onload = script.onerror = () => resolve();
    document.head.append(script);
  });

/** Completes when all have run, or can't be had. */
export const loadSiteScripts = once(async (): Promise<void> => {
  const named = query<HTMLMetaElement>('meta[name=later-scripts]')?.content.split(' ') ?? [];
  for (const address of named.filter(Boolean)) {
    await pageRests();
    // One after the other: the last one wraps what those before it use.
    await load(address);
  }
});

/** A page that waits for its editor's files seems to rest: these scripts would take the connection from them. */
async function followEditor(): Promise<void> {
  // The view itself tells that it is coming, or why it doesn't.
  await views
    .find(currentView())
    ?.wing?.quietly()
    .catch(() => {});
  await loadSiteScripts();
}

export function installSiteScripts(): void {
  if (document.readyState === 'complete') void followEditor();
  else listen(window, 'load', () => void followEditor(), { once: true });
}
