/** Signing in to YouTube, and sending it a video. */
import * as v from 'valibot';
import { Failure, failureCode, googleToken, workForScript } from '../../../../shell';
import { GD } from '../drive/connection';
import { askGoogle } from '../google/api';
import { ResumableUpload } from '../google/upload';

const UPLOAD = 'https://www.googleapis.com/auth/youtube.upload';
const READ = 'https://www.googleapis.com/auth/youtube.readonly';

/** For this page only. */
export const YT_TOKEN = { token: '', exp: 0 };

export const lastsFor = (seconds: number) => Date.now() + 1000 * seconds < YT_TOKEN.exp;

/** A token that holds for so many seconds. Asking for one needs the press that led here. */
export async function ytAuth(seconds = 60): Promise<string> {
  if (lastsFor(seconds)) return YT_TOKEN.token;
  const given = await googleToken({ scope: `${UPLOAD} ${READ}`, hint: GD.email, prompt: '' });
  if (!given.scopes.includes(UPLOAD)) throw new Failure('scope');
  Object.assign(YT_TOKEN, { token: given.token, exp: given.exp });
  return given.token;
}

/** A token that Google takes no more is forgotten: signing out of Drive ends all that the user has allowed. */
async function withToken<T>(work: (token: string) => Promise<T>): Promise<T> {
  const { token } = YT_TOKEN;
  try {
    return await work(token);
  } catch (error) {
    if (failureCode(error) === 'auth' && YT_TOKEN.token === token) YT_TOKEN.exp = 0;
    throw error;
  }
}

export interface VideoDetails {
  snippet: { title: string; description: string; tags: readonly string[]; categoryId: string };
  status: { privacyStatus: Privacy; selfDeclaredMadeForKids: boolean };
}

export type Privacy = 'private' | 'unlisted' | 'public';

const Uploaded = v.looseObject({
  id: v.pipe(v.string(), v.regex(/^[\w-]+$/)),
  status: v.optional(v.object({ privacyStatus: v.optional(v.string()) })),
});
export type Uploaded = v.InferOutput<typeof Uploaded>;

export class YouTubeUpload {
  private readonly upload: ResumableUpload;

  constructor(file: Blob, details: VideoDetails) {
    this.upload = new ResumableUpload(file, {
      path: 'upload/youtube/v3/videos?uploadType=resumable&part=snippet,status',
      type: 'video/mp4',
      json: details,
    });
  }

  async run(signal: AbortSignal, onProgress: (fraction: number) => void): Promise<Uploaded> {
    const text = await withToken((token) => this.upload.run(token, signal, onProgress));
    try {
      return v.parse(Uploaded, JSON.parse(text));
    } catch {
      throw new Failure('reply');
    }
  }
}

/** For page scripts. */
export function ytUpload(
  file: Blob,
  details: VideoDetails,
  onProgress?: (fraction: number) => void,
  isCancelled?: () => boolean,
): Promise<Uploaded> {
  return workForScript(onProgress, isCancelled, (tell, signal) =>
    new YouTubeUpload(file, details).run(signal, tell),
  );
}

/** A video is posted with its picture or without. */
export async function ytSetThumbnail(videoId: string, jpeg: Blob): Promise<void> {
  const path = `upload/youtube/v3/thumbnails/set?videoId=${encodeURIComponent(videoId)}`;
  const asked = { body: jpeg, headers: { 'Content-Type': 'image/jpeg' } };
  await withToken((token) => askGoogle(token, path, asked)).catch(() => {});
}

const Channels = v.object({
  items: v.optional(v.array(v.object({ snippet: v.object({ title: v.string() }) })), []),
});

/** The name of the user's channel: `null` when it can't be read, nothing when there is none. */
export async function ytChannel(): Promise<string | null | undefined> {
  try {
    const path = 'youtube/v3/channels?part=snippet&mine=true';
    const answer = await withToken((token) => askGoogle(token, path));
    return v.parse(Channels, await answer.json()).items[0]?.snippet.title;
  } catch {
    return null;
  }
}
