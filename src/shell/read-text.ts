/** Text out of files, many of which are older than today's way to write letters. */

/** How letters were written before, by language. Everybody else had those of Western Europe. */
const OLD_WAYS: readonly (readonly [languages: RegExp, encoding: string])[] = [
  [/^(?:pl|cs|sk|hu|ro|hr|sl|bs|sq)/, 'windows-1250'],
  [/^(?:ru|uk|be|bg|sr|mk|kk)/, 'windows-1251'],
  [/^el/, 'windows-1253'],
  [/^(?:tr|az)/, 'windows-1254'],
  [/^(?:he|iw)/, 'windows-1255'],
  [/^(?:ar|fa|ur)/, 'windows-1256'],
  [/^(?:lt|lv|et)/, 'windows-1257'],
  [/^vi/, 'windows-1258'],
  [/^th/, 'windows-874'],
  [/^ja/, 'shift_jis'],
  [/^ko/, 'euc-kr'],
  [/^zh-(?:hant|tw|hk|mo)/, 'big5'],
  [/^zh/, 'gb18030'],
];

/** English needs none of these letters, so the first other language that somebody reads tells. */
function oldWay(languages: readonly string[]): string {
  const own = languages.find((language) => !language.startsWith('en'))?.toLowerCase() ?? '';
  return OLD_WAYS.find(([known]) => known.test(own))?.[1] ?? 'windows-1252';
}

export function readText(bytes: Uint8Array, languages = globalThis.navigator?.languages ?? []): string {
  const [first, second] = bytes;
  const wide =
    first === 0xff && second === 0xfe ? 'utf-16le' : first === 0xfe && second === 0xff ? 'utf-16be' : null;
  for (const encoding of [wide ?? 'utf-8', oldWay(languages)]) {
    try {
      return new TextDecoder(encoding, { fatal: true }).decode(bytes);
    } catch {
      // Written in another way.
    }
  }
  return new TextDecoder('windows-1252').decode(bytes);
}
