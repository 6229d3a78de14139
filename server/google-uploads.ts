/** Uploads to Google in the form that can be continued: an address first, then the file, in one piece or several. */
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import * as v from 'valibot';
import { append, newId, recordsIn, sizeOf } from './records';

const Session = v.object({
  /** What becomes of the file. */
  kind: v.picklist(['drive', 'youtube']),
  email: v.string(),
  size: v.number(),
  type: v.string(),
  about: v.record(v.string(), v.unknown()),
  /** The file whose content it replaces. */
  id: v.optional(v.string()),
});
export type Session = v.InferOutput<typeof Session>;

const sessionsIn = (folder: string) => recordsIn(join(folder, 'sessions'), Session);

/** Begins an upload for a request that describes it. */
export async function beginUpload(
  request: Request,
  folder: string,
  session: Pick<Session, 'kind' | 'email' | 'id'>,
): Promise<Response> {
  const about = (await request.json().catch(() => ({}))) as Record<string, unknown>;
  const key = newId();
  await sessionsIn(folder).put(key, {
    ...session,
    about,
    size: Number(request.headers.get('X-Upload-Content-Length')),
    type: request.headers.get('X-Upload-Content-Type') ?? 'application/octet-stream',
  });
  return new Response(null, {
    headers: { Location: `https://www.googleapis.com/sessions/${key}` },
  });
}

/** `finish` takes a file that has arrived whole: it says where that goes, and what the editor is told of it. */
export async function answerUpload(
  request: Request,
  key: string,
  folder: string,
  finish: (session: Session) => Promise<{ file: string; answer: object }>,
): Promise<Response> {
  const sessions = sessionsIn(folder);
  const session = await sessions.get(key);
  if (!session || request.method !== 'PUT') return new Response(null, { status: 404 });
  const data = sessions.data(key);
  const range = request.headers.get('Content-Range') ?? '';
  if (!range.startsWith('bytes */')) {
    const from = Number(/^bytes (\d+)-/.exec(range)?.[1] ?? 0);
    if (from > (await sizeOf(data))) return new Response(null, { status: 400 });
    await append(data, request.body, from);
  }
  const size = await sizeOf(data);
  if (size < session.size) {
    return new Response(null, { status: 308, headers: size > 0 ? { Range: `bytes=0-${size - 1}` } : {} });
  }
  const place = await finish(session);
  await rename(data, place.file);
  await sessions.remove(key);
  return Response.json(place.answer);
}
