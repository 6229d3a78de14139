/** What the page knows of the quick tools before anybody has used one. */
import { arrive, later, publish, toolRunners } from '../shell';

const chords = later(() => import('./chords'));

/** What starts each tool, by its id. It has nothing to do with files yet: a dialog asks for them. */
const QT_LINKS: Record<string, () => void | Promise<void>> = {
  async chords() {
    await arrive('keys');
    await chords.fn('qtChords')();
  },
};

export function addQuickToolRows(): void {
  toolRunners.add(
    ...Object.entries(QT_LINKS).map(([id, run]) => ({ id, link: false as const, run: () => run() })),
  );
  publish('__qt', {
    QT_LINKS,
    qtChords: chords.fn('qtChords'),
    qtChordList: chords.fn('qtChordList'),
    qtMidi: chords.fn('qtMidi'),
  });
}
