/** Renders the video, sends it to TikTok and waits until that has looked at it. */
import * as v from 'valibot';
import { Failure, failureCode, fmtPercent, orCancelled, waitMs, type withProgress } from '../../../../shell';
import { RENDERED, renderVideo } from '../render';
import { withSecondChance } from '../second-chance';
import { CHUNK, ChunkedUpload, chunksOf, isSignedIn, ttApi, ttForget, ttSignIn } from './account';
import { postInfo, type TikTokPost } from './form';

const Begun = v.object({ publish_id: v.string(), upload_url: v.pipe(v.string(), v.url()) });
const Status = v.object({
  status: v.fallback(v.string(), ''),
  fail_reason: v.optional(v.fallback(v.string(), ''), ''),
});
export type Status = v.InferOutput<typeof Status>;

const LOOKS = 20;
const LOOK_MS = 3000;
const ENDS = /COMPLETE|FAILED|SEND_TO_USER_INBOX/;

type Ask = Parameters<typeof withProgress>[1];
type Work<T> = (...given: Parameters<Ask>) => Promise<T>;

/** A sign-in that ended during the render doesn't cost the render. */
function signedIn<T>(work: Work<T>): Work<T> {
  return async (dialog, signal) => {
    try {
      return await work(dialog, signal);
    } catch (error) {
      if (failureCode(error) !== 'access_token_invalid') throw error;
      ttForget();
      throw new Failure('auth');
    }
  };
}

export async function sendToTikTok(post: TikTokPost): Promise<Status> {
  let file: Blob | undefined;
  let begun: v.InferOutput<typeof Begun> | undefined;
  let upload: ChunkedUpload | undefined;
  // The cover is the frame that shows now.
  const info = post.draft ? {} : { post_info: postInfo(post) };
  return withSecondChance(
    post.draft ? 'Sending to TikTok' : 'Posting to TikTok',
    signedIn(async (dialog, signal) => {
      file ??= await renderVideo(dialog, signal, { name: 'tiktok', res: '1080', q: 'high' });
      if (!isSignedIn()) throw new Failure('access_token_invalid');
      dialog.set(RENDERED, 'Uploading to TikTok…');
      if (!begun) {
        const parts = chunksOf(file.size);
        const source = {
          source: 'FILE_UPLOAD',
          video_size: file.size,
          chunk_size: Math.min(CHUNK, file.size),
          total_chunk_count: parts.length - 1,
        };
        const answer = await ttApi(post.draft ? 'inbox' : 'init', { ...info, source_info: source }, signal);
        begun = v.parse(Begun, answer);
      }
      upload ??= new ChunkedUpload(begun.upload_url, file);
      await upload.run(signal, (fraction) =>
        dialog.set(RENDERED + 0.36 * fraction, `Uploading… ${fmtPercent(fraction)}`),
      );
      dialog.set(0.97, 'TikTok is processing it…');
      return look(begun.publish_id, signal);
    }),
    ttSignIn,
  );
}

async function look(id: string, signal: AbortSignal): Promise<Status> {
  let last: Status = { status: '', fail_reason: '' };
  for (let looks = 0; looks < LOOKS && !ENDS.test(last.status); looks++) {
    await orCancelled(waitMs(LOOK_MS), signal);
    const answer = v.safeParse(Status, await ttApi('status', { publish_id: id }, signal).catch(() => null));
    signal.throwIfAborted();
    if (answer.success) last = answer.output;
  }
  return last;
}
