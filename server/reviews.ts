/** Review links: who may comment on which video. */
import * as v from 'valibot';
import { newId, recordsIn } from './records';
import { filmPage, noFilmPage } from './review-page';
import { json, readJson, refusal, type Service } from './service';
import { siteAddress } from './settings';
import { HOUR_MS, limitRate } from './visitors';

/**
 * `filmOf` puts the file id into an address without encoding it, so the pattern lets no slash, "?"
 * or "&" through.
 */
const New = v.object({
  fileId: v.pipe(v.string(), v.regex(/^[\w-]+$/)),
  title: v.pipe(v.string(), v.maxLength(200)),
  author: v.pipe(v.string(), v.maxLength(200)),
  dur: v.number(),
});
const NewComment = v.object({
  t: v.pipe(v.number(), v.minValue(0)),
  name: v.pipe(v.string(), v.maxLength(60)),
  text: v.pipe(v.string(), v.minLength(1), v.maxLength(2000)),
});
/**
 * The key is kept beside the comments but given out only when the review is made; reading answers
 * with the comments alone.
 */
const Review = v.object({
  ...New.entries,
  key: v.string(),
  comments: v.array(v.object({ ...NewComment.entries, done: v.boolean() })),
});

/**
 * With 499 comments one more is taken, with 500 none.
 */
const MOST_COMMENTS = 500;
/**
 * Bytes, not characters. A comment of 2000 characters with a name of 60 fits even at six bytes
 * each: 12,360. It also bounds the file id, which has no greatest length of its own.
 */
const LARGEST = 20_000;
const FOLDER = 'reviews';
/**
 * New reviews and comments count together for a visitor. Removing doesn't count, so it stays
 * possible after the limit is reached.
 */
const mayWrite = limitRate(600, HOUR_MS);

/** On this computer, Google's part is played by an imitation. */
const filmOf = (fileId: string) =>
  siteAddress()
    ? `https://drive.usercontent.google.com/download?id=${fileId}&export=download&confirm=t`
    : `/api/google/drive/v3/files/${fileId}?alt=media`;

export const reviews: Service = {
  path: '/api/review',
  folder: FOLDER,
  limit: LARGEST,
  async answer(request, { folder, space, visitor }) {
    const all = recordsIn(folder, Review);
    // "/api/review/abc/comments" splits into "", "api", "review", "abc" and "comments"; the first
    // three are skipped, and absent parts become empty.
    const [, , , id = '', verb = ''] = new URL(request.url).pathname.split('/');
    const isPost = request.method === 'POST';
    const body = isPost ? await readJson(request) : null;
    if (isPost && verb !== 'remove' && !mayWrite(visitor)) return refusal('slow', 429);
    /** Only for what is written. */
    const hasRoom = () => space.take(Buffer.byteLength(JSON.stringify(body)));
    if (isPost && !id) {
      const asked = v.safeParse(New, body);
      if (!asked.success) return json({ error: 'request' }, 400);
      if (!hasRoom()) return refusal('full', 507);
      const made = newId().slice(0, 12);
      const key = newId();
      await all.put(made, { ...asked.output, key, comments: [] });
      return json({ id: made, key });
    }
    const review = await all.get(id);
    if (!review) return json({ error: 'gone' }, 404);
    if (!isPost) return json({ comments: review.comments });
    if (verb === 'remove') {
      // A body that isn't JSON is `null` and gives no key, which never equals the kept string.
      if ((body as { key?: unknown } | null)?.key !== review.key) return json({ error: 'key' }, 403);
      await all.remove(id);
      return json({});
    }
    const comment = v.safeParse(NewComment, body);
    if (verb !== 'comments' || !comment.success) return json({ error: 'request' }, 400);
    if (review.comments.length >= MOST_COMMENTS) return json({ error: 'limit' }, 429);
    if (!hasRoom()) return refusal('full', 507);
    // Builds on the record handed in, not on `review` from above, which may be older by now.
    await all.change(id, (now) => ({
      ...now,
      comments: [...now.comments, { ...comment.output, done: false }],
    }));
    return json({});
  },
};

/**
 * Shares the folder of `reviews`, so it finds the same records. `linked` lets people arrive from
 * other websites; without it the server answers them with 403.
 */
export const reviewPage: Service = {
  path: '/r',
  linked: true,
  folder: FOLDER,
  limit: 0,
  async answer(request, { folder }) {
    const id = new URL(request.url).pathname.slice('/r/'.length);
    const review = await recordsIn(folder, Review).get(id);
    return review ? filmPage({ ...review, id, address: filmOf(review.fileId) }) : noFilmPage();
  },
};
