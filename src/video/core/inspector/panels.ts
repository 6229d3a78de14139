/** The kinds of selection, each with its heading. */
import { formatTime } from '../../../shell';
import { isPictureKind } from '../items';
import { selAll } from '../selection';
import type { Inspected, InspectorPanel } from '../tables';
import type { OverlayClip, TextItem } from '../types';
import { VX } from '../vx';
import { lengthOf } from './inspected';

/**
 * Without media, as with a text, the length stands alone.
 */
function nameAndLength({ ref, item, media }: Inspected): string {
  const length = ref && item ? formatTime(lengthOf(ref, item), 1) : '';
  return media ? `${media.name} · ${length}` : length;
}

/**
 * The kind of media is asked first, so a photo is called that on the main track and over it alike.
 */
function clipTitle({ ref, media }: Inspected): string {
  if (media?.kind === 'image') return 'Photo';
  return ref?.kind === 'ovl' ? 'Overlay clip' : 'Clip';
}

/**
 * inspected() takes the first row that suits, so narrow rows must stand before wide ones: a shape
 * also suits 'text', and a photo also suits 'video'.
 */
export const PANELS: readonly InspectorPanel[] = [
  {
    id: 'several',
    order: 100,
    // With several selected, inspected() passes no ref, so the selection itself is asked. It has
    // to come before 'project', which goes by the missing item.
    suits: () => selAll().length > 1,
    head: () => ({ title: `${selAll().length} items selected` }),
  },
  {
    id: 'project',
    order: 200,
    // Also suits when something is selected but its item can't be found.
    suits: ({ item }) => item === null,
    head: () => ({ title: 'Project' }),
  },
  {
    id: 'tr',
    order: 300,
    suits: ({ ref }) => ref?.kind === 'tr',
    // A transition goes by the id of the main-track clip that carries it, so the one on the second
    // clip is Cut 2.
    head: ({ ref }) => ({
      title: 'Transition',
      note: `Cut ${VX.v1.findIndex(({ id }) => id === ref?.id) + 1}`,
    }),
  },
  {
    id: 'adjust',
    order: 400,
    suits: ({ ref, item }) => ref?.kind === 'ovl' && Boolean((item as OverlayClip).adj),
    head: (shown) => ({ title: 'Adjustment layer', note: nameAndLength(shown) }),
  },
  {
    id: 'shape',
    order: 500,
    suits: ({ ref, item }) => ref?.kind === 'text' && Boolean((item as TextItem).shape),
    head: (shown) => ({ title: 'Shape', note: nameAndLength(shown) }),
  },
  {
    id: 'text',
    order: 600,
    suits: ({ ref }) => ref?.kind === 'text',
    head: (shown) => ({
      title: (shown.item as TextItem).cap ? 'Caption' : 'Text',
      note: nameAndLength(shown),
    }),
  },
  {
    id: 'audio',
    order: 700,
    suits: ({ ref }) => ref?.kind === 'audio',
    head: (shown) => ({ title: 'Audio', note: nameAndLength(shown) }),
  },
  {
    id: 'photo',
    order: 800,
    suits: ({ ref, media }) => ref !== null && isPictureKind(ref.kind) && media?.kind === 'image',
    head: (shown) => ({ title: clipTitle(shown), note: nameAndLength(shown) }),
  },
  {
    id: 'video',
    order: 900,
    // Takes the picture clips that the rows for layers and photos have left over.
    suits: ({ ref }) => ref !== null && isPictureKind(ref.kind),
    head: (shown) => ({ title: clipTitle(shown), note: nameAndLength(shown) }),
  },
];
