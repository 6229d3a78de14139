// @vitest-environment happy-dom
import { afterEach, describe, expect, it, vi } from 'vitest';
import { downloadLink } from './download';
import { linkToDirect } from './link-check';

// `linkToDirect` only rewrites text, so nothing is fetched here.
describe('links', () => {
  it.each([
    ['https://www.dropbox.com/s/abc/song.mp3?dl=0', 'https://dl.dropboxusercontent.com/s/abc/song.mp3'],
    ['https://www.dropbox.com/scl/x.wav?rlkey=k&raw=1', 'https://dl.dropboxusercontent.com/scl/x.wav?rlkey=k'],
    [' https://music.example/a.mp3 ', 'https://music.example/a.mp3'],
    ['https://notx.com/a.mp3', 'https://notx.com/a.mp3'],
  ])('%s leads to its file', (link, address) => {
    // `toEqual` ignores undefined fields, so this also passes only if there is no `error` text.
    expect(linkToDirect(link)).toEqual({ address });
  });

  // The first two fail for different reasons: "song.mp3" is no address at all, while the `file:`
  // one is valid but not of the web. The Drive links with an id get past the search for it and
  // stop at the key.
  it.each([
    ['song.mp3', "That doesn't look like a link."],
    ['file:///home/me/song.mp3', "That doesn't look like a link."],
    ['https://m.youtube.com/watch?v=1', "YouTube doesn't let"],
    ['https://vm.tiktok.com/1', "That site doesn't let"],
    ['https://drive.google.com/drive/my-drive', "Couldn't find the file"],
    ['https://drive.google.com/file/d/1234567890ab/view', "Google Drive links can't be opened yet."],
    ['https://drive.google.com/open?id=1234567890ab', "Google Drive links can't be opened yet."],
  ])('%s is explained', (link, text) => {
    // The rows hold only the beginning of each message, so its advice can be reworded freely.
    expect(linkToDirect(link).error).toContain(text);
  });
});

describe('downloads', () => {
  afterEach(() => vi.unstubAllGlobals());

  // A `Response` made by hand has an empty, read-only `url`. It is defined anew on the object,
  // because the name of the file may be taken from it.
  const serve = (url: string, headers: Record<string, string>, status = 200) =>
    vi.stubGlobal('fetch', async () =>
      Object.defineProperty(new Response('sound', { headers, status }), 'url', { value: url }),
    );

  // The rows go through the sources of a name: the path, the content type for a missing extension,
  // the fallback, then the header. "100% live.wav" can't be decoded and must stay as it is, and
  // `filename*` wins over `filename` although it comes second.
  it.each([
    ['https://a.example/My%20song.mp3?x=1', {}, 'My song.mp3'],
    ['https://a.example/track', { 'Content-Type': 'audio/mpeg' }, 'track.mp3'],
    ['https://a.example/old.backup', { 'Content-Type': 'video/mp4; codecs=x' }, 'old.backup.m4a'],
    ['https://a.example/', {}, 'download'],
    ['https://a.example/1', { 'Content-Disposition': 'attachment; filename="a b.wav"' }, 'a b.wav'],
    ['https://a.example/1', { 'Content-Disposition': 'attachment; filename="100% live.wav"' }, '100% live.wav'],
    [
      'https://a.example/1',
      { 'Content-Disposition': "attachment; filename=x.wav; filename*=UTF-8''%C3%A9t%C3%A9.wav" },
      'été.wav',
    ],
  ])('%s with %j is called %s', async (url, headers, name) => {
    serve(url, headers as Record<string, string>);
    const file = await downloadLink(url);
    expect([file.name, await file.text()]).toEqual([name, 'sound']);
  });

  it('fail with the answer of the site', async () => {
    serve('https://a.example/1', {}, 403);
    // The status ends up in the `code` of the failure, which is how callers can tell it.
    await expect(downloadLink('https://a.example/1')).rejects.toMatchObject({ code: 'HTTP 403' });
  });
});
