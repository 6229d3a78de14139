/** Google Drive, as far as the editor uses it: files that one app has made, each seen by its owner alone. */
import { join } from 'node:path';
import * as v from 'valibot';
import { type Caller, refuse } from './google-caller';
import { beginUpload, type Session } from './google-uploads';
import { newId, recordsIn } from './records';
import { fileOnDisk } from './static-files';
import { sendFile } from './stock';

/**
 * What an app may say about its file. Other keys are dropped on parsing, so an `owner` or `open`
 * in a request has no effect.
 */
const About = v.object({
  name: v.optional(v.string(), 'Untitled'),
  mimeType: v.optional(v.string(), 'application/octet-stream'),
  parents: v.optional(v.array(v.string()), ['root']),
  appProperties: v.optional(v.record(v.string(), v.string()), {}),
});
const DriveFile = v.object({
  ...About.entries,
  owner: v.string(),
  modifiedTime: v.string(),
  trashed: v.optional(v.boolean(), false),
  /** Anybody who has the link may read it. */
  open: v.optional(v.boolean(), false),
});

const filesIn = (folder: string) => recordsIn(join(folder, 'drive'), DriveFile);

/** What the editor's searches are made of. */
function suits({ id: _, ...file }: v.InferOutput<typeof DriveFile> & { id: string }, query: string): boolean {
  const plain = (text: string) => text.replace(/\\(.)/g, '$1');
  // Quoted text is taken whole, so an "and" inside it doesn't split: name='A and B' and
  // trashed=false gives two clauses, the second with its leading "and", which is removed below. An
  // empty query gives none and suits every file.
  const clauses = query.match(/appProperties has \{[^}]*\}|(?:'(?:\\.|[^'])*'|[^'])+?(?= and |$)/g) ?? [];
  return clauses.every((raw) => {
    const clause = raw.replace(/^ ?and /, '').trim();
    const property = /key='(.*?)' and value='(.*?)'/.exec(clause);
    if (property) return file.appProperties[property[1]!] === property[2];
    const parent = /^'(.*)' in parents$/.exec(clause);
    if (parent) return file.parents.includes(plain(parent[1]!));
    const [, field, value] = /^(name|mimeType)='(.*)'$/.exec(clause) ?? [];
    if (field) return file[field as 'name' | 'mimeType'] === plain(value!);
    // A clause that isn't understood suits no file, so an unknown search finds nothing instead of
    // everything.
    return clause === 'trashed=false' && !file.trashed;
  });
}

/** Small, so that a few projects already take several. */
const PAGE = 20;

/**
 * The order of the checks matters. Contents of an open file are given out first, as they need no
 * caller; then come sign-in, scope and ownership. Whatever follows can rely on a `file` belonging
 * to the caller.
 */
export async function answerDrive(
  request: Request,
  path: string,
  folder: string,
  caller: Caller | null,
): Promise<Response> {
  const files = filesIn(folder);
  const { searchParams } = new URL(request.url);
  // The pattern isn't tied to the start, so an upload's path, with more in front, gives its id
  // too.
  const [, id = '', permission] = /\/drive\/v3\/files\/([\w-]+)(\/permissions)?/.exec(path) ?? [];
  const file = id ? await files.get(id) : null;
  const { method } = request;

  if (method === 'GET' && searchParams.get('alt') === 'media' && file?.open)
    return content(files.data(id), file, request);
  if (!caller) return refuse(401, 'authError');
  if (!caller.scope.includes('drive.file')) return refuse(403, 'insufficientPermissions');
  // A file that doesn't exist and one of somebody else get the same answer, so it doesn't tell
  // which ids are taken.
  if (id && file?.owner !== caller.email) return refuse(404, 'notFound');

  if (path.startsWith('/upload/')) {
    return beginUpload(request, folder, { kind: 'drive', email: caller.email, ...(id && { id }) });
  }
  if (path === '/drive/v3/about') {
    return Response.json({ user: { displayName: caller.email.split('@')[0], emailAddress: caller.email } });
  }
  if (file && permission) {
    // POST opens the file to everybody with the link, and any other method closes it again.
    const open = method === 'POST';
    if (!open && !file.open) return refuse(404, 'notFound');
    await files.put(id, { ...file, open });
    return open ? Response.json({ id: 'anyoneWithLink' }) : new Response(null, { status: 204 });
  }
  if (file && method === 'DELETE') {
    await files.remove(id);
    return new Response(null, { status: 204 });
  }
  if (file)
    return searchParams.get('alt') === 'media'
      ? content(files.data(id), file, request)
      : Response.json({ id, ...file });
  if (method === 'POST') {
    const made = newId();
    await files.put(made, {
      ...v.parse(About, await request.json()),
      owner: caller.email,
      modifiedTime: new Date().toISOString(),
      trashed: false,
      open: false,
    });
    return Response.json({ id: made });
  }
  const found = (await files.list())
    .map(({ id: own, record }) => ({ id: own, ...record }))
    .filter((each) => each.owner === caller.email && suits(each, searchParams.get('q') ?? ''))
    .sort((a, b) => b.modifiedTime.localeCompare(a.modifiedTime));
  // The token is the index at which the next page starts. With 45 files, the pages start at 0, 20
  // and 40, and the last has five files and no token.
  const from = Number(searchParams.get('pageToken') ?? 0);
  const next = from + PAGE;
  return Response.json({
    files: found.slice(from, next),
    ...(next < found.length && { nextPageToken: String(next) }),
  });
}

async function content(file: string, { mimeType }: { mimeType: string }, request: Request): Promise<Response> {
  const found = await fileOnDisk(file);
  if (!found) return refuse(404, 'notFound');
  const answer = sendFile(found, request);
  // Set after `sendFile`, so that the type in the record is the one that counts.
  answer.headers.set('Content-Type', mimeType);
  return answer;
}

/** A file has arrived whole: where it goes, and what the editor is told of it. */
export async function finishFile(folder: string, { about, email, id, type }: Session) {
  const files = filesIn(folder);
  const before = id ? await files.get(id) : null;
  // If the record to replace is gone by now, the upload becomes a new file under a new id.
  const place = before && id ? id : newId();
  // What came with the upload goes over the old record, and fields it doesn't name stay. `open` is
  // carried over so that a shared link still works after saving.
  await files.put(place, {
    ...v.parse(About, { ...before, ...about }),
    mimeType: type,
    owner: email,
    modifiedTime: new Date().toISOString(),
    trashed: false,
    open: before?.open ?? false,
  });
  return { file: files.data(place), answer: { id: place } };
}
