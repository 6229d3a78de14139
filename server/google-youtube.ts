/** YouTube, as far as the editor uses it: a channel that takes videos, so many a day. */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { type Caller, refuse } from './google-caller';
import { beginUpload, type Session } from './google-uploads';
import { newId, recordsIn } from './records';

/**
 * The loose objects keep whatever else the page sent in `snippet` and `status`, and only the title
 * and the privacy have to be strings. `day` is the text that `today` gives, so two days are
 * compared as strings.
 */
const Video = v.object({
  owner: v.string(),
  snippet: v.looseObject({ title: v.string() }),
  status: v.looseObject({ privacyStatus: v.string() }),
  day: v.string(),
});

const MOST_A_DAY = 6;
/**
 * The first ten characters of an ISO time are the date in UTC, so a new day's count begins at
 * midnight there, whatever the local time.
 */
const today = () => new Date().toISOString().slice(0, 10);
const videosIn = (folder: string) => recordsIn(join(folder, 'youtube'), Video);
/** The address says it: "nochannel@example.com". */
const hasChannel = (email: string) => !email.startsWith('nochannel');

export async function answerYouTube(request: Request, path: string, caller: Caller): Promise<Response> {
  const { email, folder, scope } = caller;
  const videos = videosIn(folder);
  if (path === '/youtube/v3/channels') {
    const channel = { id: `c-${email}`, snippet: { title: `${email.split('@')[0]}'s channel` } };
    return Response.json({ items: hasChannel(email) ? [channel] : [] });
  }
  // The scope is one string, so finding the word inside a longer scope address is enough. The list
  // of channels above is answered without it.
  if (!scope.includes('youtube.upload')) return refuse(403, 'insufficientPermissions');
  if (path === '/upload/youtube/v3/videos') {
    if (!hasChannel(email)) return refuse(401, 'youtubeSignupRequired');
    // `finishVideo` writes these records, so uploads that were begun but haven't arrived whole
    // don't count. With five videos today another may begin, with six it is refused.
    const sent = (await videos.list()).filter(({ record }) => record.owner === email && record.day === today());
    if (sent.length >= MOST_A_DAY) return refuse(400, 'uploadLimitExceeded');
    return beginUpload(request, folder, { kind: 'youtube', email });
  }
  const id = new URL(request.url).searchParams.get('videoId') ?? '';
  const video = await videos.get(id);
  // A wrong path, an unknown video and somebody else's video all get the same answer. Without a
  // record `video?.owner` is undefined, which is no caller's email.
  if (path !== '/upload/youtube/v3/thumbnails/set' || video?.owner !== email)
    return refuse(404, 'videoNotFound');
  await writeFile(`${videos.data(id)}.jpg`, new Uint8Array(await request.arrayBuffer()));
  return Response.json({});
}

/** Videos of an app that Google hasn't looked at stay private. */
export async function finishVideo(folder: string, { about, email }: Session) {
  const videos = videosIn(folder);
  const id = newId().slice(0, 11);
  // `about` is whatever JSON the page sent when it began. The parse with `Video` below checks the
  // title, and when it throws, no record is written and the session stays.
  const { snippet, status } = v.parse(v.object({ snippet: v.any(), status: v.any() }), about);
  // The order matters: `privacyStatus` comes after the spread, so it replaces what the page asked
  // for, and fills the gap when it asked for nothing.
  const video = { owner: email, snippet, status: { ...status, privacyStatus: 'private' }, day: today() };
  await videos.put(id, v.parse(Video, video));
  return { file: videos.data(id), answer: { id, ...video } };
}
