/**
 * What a video project is made of. Rooms above add fields of their own with `declare module`, naming this room's
 * front door, so that everybody sees one record:
 *
 *     declare module '../core' {
 *       interface VideoDocument { mix?: VideoMix }
 *     }
 */
export * from './types/items';
export * from './types/media';
export * from './types/project';
