/** What the page knows of the quick tools before anybody has used one. */
import { publish, toolRunners } from '../shell';

/** What starts each tool, by its id. It has nothing to do with files yet: a dialog asks for them. */
const QT_LINKS: Record<string, () => void | Promise<void>> = {};

export function addQuickToolRows(): void {
  toolRunners.add(
    ...Object.entries(QT_LINKS).map(([id, run]) => ({ id, link: false as const, run: () => run() })),
  );
  publish('__qt', { QT_LINKS });
}
