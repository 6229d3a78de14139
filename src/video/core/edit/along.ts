/** How everything beside the main track lay before that changed, and what the change means for it. */
import { itemDur, mainTrackEnd, transitionOverlap, v1Starts } from '../time';
import type { ItemId, ItemPlace, LanedItem, OwnPlace, TextItem, VideoDocument } from '../types';
import { placeOf } from './giving-way';
import type { Shift } from './shifts';
import { type Heard, heardIn } from './speakers';
import type { Times } from './times';

export interface Along {
  /** All that lies over the clips and comes after the change, or only layers that belong to a picture, as a blurred face does. */
  layers?: 'all' | 'ofPicture';
  /**
   * Those that are in step with the clips are "cut" where these are; or else "move" like others, with what comes after the
   * change; or all "stay", where the clips go by them.
   */
  sounds?: 'cut' | 'move' | 'stay';
}

/** How all lay before the main track changed. What isn't there comes with the change, and lies where it should. */
export interface Before {
  places: Map<ItemId, ItemPlace>;
  /** When its clips were seen, each up to the middle of a transition, and where they began and ended with these. */
  clips: readonly (Pick<Shift, 'from' | 'to'> & { start: number; end: number })[];
  heard: readonly Heard[];
  /** Where the main track ended. */
  end: number;
}

export interface Change extends Required<Along> {
  before: Before;
  shifts: readonly Shift[];
  /** What has gone on as before is one, and copies aren't there. */
  joined: readonly Shift[];
  times: Times;
  /** Where the main track ends now. */
  end: number;
  /** Where things belonged, and where those belong now that may have to give way. */
  own: ReadonlyMap<ItemId, OwnPlace>;
  ownNow: Map<ItemId, OwnPlace>;
  /** Texts of which so many seconds aren't left go with their clip. */
  shortestText: number;
}

export const isSpoken = ({ cap, words }: TextItem) => cap === true || words !== undefined;

export const lanedItems = ({ ovl, texts, audio }: VideoDocument): LanedItem[] => [...ovl, ...texts, ...audio];

/** Call it before the main track changes. */
export function asItWas(project: VideoDocument): Before {
  const end = mainTrackEnd(project);
  const starts = v1Starts(project);
  const cuts = starts.map((start, i) => start + transitionOverlap(i - 1, project) / 2);
  return {
    places: new Map(lanedItems(project).map((item) => [item.id, placeOf(item)])),
    clips: project.v1.map((clip, i) => {
      const start = starts[i]!;
      return { from: cuts[i]!, to: cuts[i + 1] ?? end, start, end: start + itemDur(clip) };
    }),
    heard: project.texts.some(isSpoken) ? heardIn(project) : [],
    end,
  };
}
