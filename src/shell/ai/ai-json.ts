/** Objects from a language model, which wraps them in prose and gets commas, quotes and brackets wrong. */

/** The object in an answer; `null` when there is none, or none that can be mended. */
export function parseAiJson(reply: unknown): Record<string, unknown> | null {
  if (typeof reply === 'object' && reply !== null) return reply as Record<string, unknown>;
  const text = typeof reply === 'string' ? reply : '';
  const start = text.indexOf('{');
  const end = text.lastIndexOf('}');
  if (start < 0 || end < start) return null;
  const span = text.slice(start, end + 1);
  for (const mend of [(given: string) => given, tidy, repairAiJson]) {
    try {
      return JSON.parse(mend(span)) as Record<string, unknown>;
    } catch {
      // The next one mends more.
    }
  }
  return null;
}

const straightQuotes = (text: string) => text.replace(/[“”]/g, '"');

function tidy(text: string): string {
  return straightQuotes(text)
    .replace(/,(?=\s*[}\]])/g, '')
    .replace(/\r\n|[\r\n]/g, ' ');
}

const CLOSER: Readonly<Record<string, string>> = { '{': '}', '[': ']' };
const OPENER: Readonly<Record<string, string>> = { '}': '{', ']': '[' };
const LITERAL = /-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?|true|false|null/y;
/** What may stand behind the end of a string. */
const AFTER_STRING = [',', ':', '}', ']', ''];

type Written = 'open' | 'comma' | 'colon' | 'key' | 'value' | 'nothing';

/** Deeper ones are no answer to anything that we ask. */
const MOST_OPEN = 100;

/** Writes the text anew as JSON, as far as its sense can be told. */
function repairAiJson(given: string): string {
  const text = straightQuotes(given);
  /** The brackets that are open, outermost first. */
  const open: string[] = [];
  let out = '';
  let last: Written = 'nothing';
  let at = 0;

  /** Where the next visible character stands. */
  const visible = (from: number): number => {
    let next = from;
    while (next < text.length && /\s/.test(text[next]!)) next++;
    return next;
  };
  const nextAfter = (index: number) => text[visible(index + 1)] ?? '';
  const separate = () => {
    if (last === 'value' && open.length > 0) out += ',';
  };
  const close = () => {
    out = out.trimEnd().replace(/,$/, '') + CLOSER[open.pop()!];
    last = 'value';
  };

  /** From behind the opening quote to behind the closing one. */
  const readString = () => {
    while (at < text.length) {
      const sign = text[at++]!;
      if (sign === '\\') out += sign + (text[at++] ?? '\\');
      // JSON takes line breaks and tabs in a string only when they are escaped.
      else if (sign < ' ') out += JSON.stringify(sign).slice(1, -1);
      else if (sign !== '"') out += sign;
      else {
        const next = visible(at);
        const isDoubled = text[next] === '"' && AFTER_STRING.includes(nextAfter(next));
        if (isDoubled || AFTER_STRING.includes(text[next] ?? '')) {
          if (isDoubled) at = next + 1;
          last = !isDoubled && text[next] === ':' ? 'key' : 'value';
          break;
        }
        out += '\\"';
      }
    }
    out += '"';
  };

  /** Whether a closing bracket has one to close. Those that were forgotten inside it are closed first. */
  const findOpener = (closer: string): boolean => {
    const opener = OPENER[closer]!;
    if (open.at(-1) === opener) return true;
    if ([',', '{', '"', '['].includes(nextAfter(at)) || !open.includes(opener)) return false;
    while (open.at(-1) !== opener) close();
    return true;
  };

  while (at < text.length) {
    const sign = text[at]!;
    LITERAL.lastIndex = at;
    const literal = LITERAL.exec(text)?.[0];
    if (sign === '"') {
      separate();
      out += sign;
      at++;
      readString();
      continue;
    }
    if (literal) {
      separate();
      out += literal;
      at += literal.length;
      last = 'value';
      continue;
    }
    if (/\s/.test(sign)) out += sign;
    else if (sign in CLOSER) {
      separate();
      if (open.length === MOST_OPEN) return '';
      open.push(sign);
      out += sign;
      last = 'open';
    } else if (sign in OPENER) {
      if (findOpener(sign)) {
        close();
        if (open.length === 0) return out;
      }
    } else if (sign === ',' && last !== 'comma' && last !== 'open') {
      out += sign;
      last = 'comma';
    } else if (sign === ':') {
      out += sign;
      last = 'colon';
    }
    at++;
  }
  out = out.replace(/[\s,]+$/, '');
  while (open.length > 0) close();
  return out;
}
