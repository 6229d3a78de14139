/** What the page knows of the quick tools before anybody has used one. */
import { arrive, later, publish, toolRunners, type ViewKey } from '../shell';

const chords = later(() => import('./chords'));
const generators = later(() => import('./generators'));

/** What starts each tool, by its id. It has nothing to do with files yet: a dialog asks for them. */
const QT_LINKS: Record<string, () => void | Promise<void>> = {
  tone: over('audio', generators.fn('qtTone')),
  noise: over('audio', generators.fn('qtNoise')),
  chords: over('keys', chords.fn('qtChords')),
};

/** A dialog belongs to the view that it lies over, and closes when another one shows. */
function over(view: ViewKey, open: () => Promise<void>): () => Promise<void> {
  return async () => {
    await arrive(view);
    await open();
  };
}

export function addQuickToolRows(): void {
  toolRunners.add(
    ...Object.entries(QT_LINKS).map(([id, run]) => ({ id, link: false as const, run: () => run() })),
  );
  publish('__qt', {
    QT_LINKS,
    qtTone: generators.fn('qtTone'),
    qtNoise: generators.fn('qtNoise'),
    qtChords: chords.fn('qtChords'),
    qtChordList: chords.fn('qtChordList'),
    qtMidi: chords.fn('qtMidi'),
  });
}
