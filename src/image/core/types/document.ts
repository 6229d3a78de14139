import type { GradientFill } from './fill';
import type { BitmapId, DesignLayer, LayerId } from './layers';

export interface DesignPage {
  /** Given once somebody else edits the design too. */
  id?: string;
  layers: DesignLayer[];
  bg: GradientFill | null;
  /** How long the page shows when the design plays, in seconds. */
  dur?: number;
  /** The way from the page before to this one. */
  trans?: string;
}

export interface DesignDocument {
  name: string;
  /** Page size in pixels. */
  w: number;
  h: number;
  /** None: transparent. */
  bg: GradientFill | null;
  /** Bottom first. They and `bg` are those of the page that is edited; its record in `pages` may lag behind. */
  layers: DesignLayer[];
  v: 1;
  pages?: DesignPage[];
  cur?: number;
  /** `credit` must stand under what is published with it. */
  music?: { id: BitmapId; name: string; vol?: number; credit?: string } | null;
  /** The room in which others edit it too. Copies never keep it. */
  room?: string;
  /** It holds the contents of a layer in another design. A copy, which has another id than `own`, doesn't. */
  smartOf?: { own: string; pid: string; layerId: LayerId; name: string };
}

/** A document, or what of it can be drawn. */
export type Drawable = Pick<DesignDocument, 'w' | 'h' | 'bg' | 'layers'>;

/** What the store keeps under "iproj:" and the design's id. */
export interface SavedDesign {
  doc: DesignDocument;
  bm: Record<BitmapId, Blob>;
}

export interface DesignIndexEntry {
  id: string;
  name: string;
  w: number;
  h: number;
  /** Milliseconds since 1970. */
  updated: number;
  /** A small JPEG as a data address. */
  thumb: string;
  /** It lies in the cloud alone, not in this browser yet. */
  cloud?: boolean;
  /** The cloud has a newer one, which the other fields tell about. */
  cloudNewer?: boolean;
  /** The `updated` of what the cloud got whole from here or gave last, and a mark of the code that it was under. */
  synced?: number;
  syncedWith?: string;
  /** The same of what this device last saw there, whole or not: anything else is another device's work. */
  seen?: number;
  /** The picture of the one in this browser, and when it was saved, while the cloud has a newer one. */
  thumbHere?: string;
  updatedHere?: number;
}
