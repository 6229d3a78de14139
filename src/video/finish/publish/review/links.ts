/** The review links that were made in this browser, newest first. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../../../shell';

const KEY = 'velmoran.reviews';
const MOST = 50;

const ReviewLink = v.object({
  id: v.string(),
  /** Whoever has it may remove the link. */
  key: v.string(),
  title: v.string(),
  url: v.string(),
  /** Milliseconds since 1970. */
  made: v.number(),
  /** The project that was shared. */
  pid: v.nullable(v.string()),
  /** The shared copy, and in whose Drive it lies. Older links lack both. */
  fileId: v.optional(v.string()),
  account: v.optional(v.string()),
});
export type ReviewLink = v.InferOutput<typeof ReviewLink>;

export function myReviews(): ReviewLink[] {
  return readSetting(KEY, v.array(ReviewLink), []);
}

export function keepReview(link: ReviewLink): void {
  writeSetting(KEY, [link, ...myReviews()].slice(0, MOST));
}

export function dropReview(id: string): void {
  writeSetting(
    KEY,
    myReviews().filter((link) => link.id !== id),
  );
}
