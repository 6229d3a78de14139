/** The page behind a review link: the film, and what people say about its moments. It works without the editor. */
import { escapeHtml } from '../src/base/escape-html';

/**
 * The page's policy limits scripts, plugins and the base address but not styles, so this needs no
 * nonce. `pre-line` keeps line breaks in a comment, and `overflow-wrap: anywhere` breaks a long
 * word that would widen the page. The status line keeps a least height so that a short message
 * doesn't push the list down.
 */
const STYLE = `
:root { color-scheme: dark; }
body { max-width: 860px; margin: 0 auto; padding: 24px 16px 48px; font: 16px/1.5 "Instrument Sans", system-ui, sans-serif; background: #0b0e12; color: #e9edf2; }
h1 { margin: 0; font-size: 24px; line-height: 1.25; overflow-wrap: anywhere; }
p { margin: 4px 0 16px; color: #9aa4b1; }
video { display: block; width: 100%; max-height: 62vh; border-radius: 12px; background: #000; }
form { display: flex; flex-wrap: wrap; gap: 8px; margin: 16px 0 0; }
input { box-sizing: border-box; min-width: 0; height: 44px; padding: 0 14px; border: 1px solid #36414e; border-radius: 10px; font: inherit; background: #0f1318; color: inherit; }
input::placeholder { color: #828c99; }
[name=name] { flex: 1 1 160px; }
[name=text] { flex: 3 1 320px; }
button { height: 44px; padding: 0 18px; border: 0; border-radius: 10px; font: inherit; cursor: pointer; }
form button { flex: 0 0 auto; margin-left: auto; background: #e3c58c; color: #17130b; font-weight: 600; }
form button:disabled { opacity: .5; }
:focus-visible { outline: 2px solid #7ab3ec; outline-offset: 1px; }
[role=status] { min-height: 24px; margin: 8px 0; color: #e9a843; }
ul { margin: 0; padding: 0; list-style: none; }
li button { display: flex; gap: 14px; width: 100%; height: auto; padding: 10px 12px; background: none; color: inherit; text-align: left; }
li button:hover { background: #1b2129; }
time { flex: none; color: #7ab3ec; font-variant-numeric: tabular-nums; }
li span { min-width: 0; overflow-wrap: anywhere; white-space: pre-line; }
`;

/** What it says when a comment doesn't get there: the words stay in their field. */
const REFUSALS = {
  slow: 'Many comments came from here just now. Try again in a few minutes.',
  limit: 'This video has all the comments it can take.',
  full: 'There is no room for more comments right now. Try again later.',
  gone: 'This video is no longer shared.',
};

/**
 * Browser code as text. It needs `api`, which `filmPage` declares in front of it, because the last
 * line calls `show` at once. Comments go in as `textContent`, so markup in them stays text. The
 * refusals are keyed by the `error` codes of the service; a code without a sentence here, such as
 * "request", gets the general one. The field is emptied only after an ok answer, and then the
 * whole list is fetched again and sorted by moment. `timeOf(75.4)` gives "1:15", and 3725 gives
 * "62:05", as hours aren't split off.
 */
const SCRIPT = `
const [film, form, list, told] = ['video', 'form', 'ul', '[role=status]'].map((one) => document.querySelector(one));
const { name, text } = form.elements;
const timeOf = (s) => Math.floor(s / 60) + ':' + String(Math.floor(s % 60)).padStart(2, '0');
const refusals = new Map(Object.entries(${JSON.stringify(REFUSALS)}));

function row(comment) {
  const [line, button, time, said] = ['li', 'button', 'time', 'span'].map((tag) => document.createElement(tag));
  time.textContent = timeOf(comment.t);
  said.textContent = (comment.name || 'Someone') + ': ' + comment.text;
  button.append(time, said);
  button.onclick = () => {
    film.currentTime = comment.t;
    film.scrollIntoView({ block: 'nearest' });
  };
  line.append(button);
  return line;
}

async function show() {
  const { comments } = await (await fetch(api)).json();
  list.replaceChildren(...comments.sort((a, b) => a.t - b.t).map(row));
}

form.onsubmit = async (event) => {
  event.preventDefault();
  const button = form.querySelector('button');
  button.disabled = true;
  told.textContent = '';
  try {
    const body = JSON.stringify({ t: film.currentTime, name: name.value, text: text.value });
    const answer = await fetch(api + '/comments', { method: 'POST', body });
    if (answer.ok) {
      text.value = '';
      await show();
    } else {
      const { error } = await answer.json().catch(() => ({}));
      told.textContent = refusals.get(error) ?? 'That didn’t get there. Try again in a moment.';
    }
  } catch {
    told.textContent = 'That didn’t get there. Check your connection and try again.';
  }
  button.disabled = false;
};
const showMoment = () => { text.placeholder = 'Comment on ' + timeOf(film.currentTime); };
film.ontimeupdate = showMoment;
film.onerror = () => { told.textContent = 'The video can’t be played. It may have been deleted.'; };
showMoment();
show().catch(() => { told.textContent = 'The comments couldn’t be loaded. Check your connection and open the link again.'; });
`;

/**
 * Title, author and address are plain text here, and `filmPage` escapes them. An empty author is
 * allowed and changes the sentence under the title. The id is written into the script as it is, so
 * it has to be one under which a review is kept.
 */
export interface Film {
  readonly id: string;
  readonly title: string;
  readonly author: string;
  readonly address: string;
}

/**
 * Builds the whole document for both pages. Only the title is escaped here: content and script go
 * in as they come, so whoever calls this escapes what visitors wrote.
 */
function page(title: string, content: string, { script = '', status = 200 } = {}): Response {
  // No title runs as a script, whatever is in it.
  const nonce = crypto.randomUUID();
  // The script stands after the content because it looks up its elements as soon as it runs. Its
  // nonce has to be the one in the header below, or the browser won't run it.
  const markup = `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<meta name="robots" content="noindex"><title>${escapeHtml(title)}</title><style>${STYLE}</style>
${content}<script nonce="${nonce}">${script}</script></html>`;
  // Only the script element with this answer's nonce runs, so inline handlers and other script
  // elements do nothing. There is no `default-src`, so the film may still come from another host.
  const headers = {
    'Content-Type': 'text/html; charset=utf-8',
    'Content-Security-Policy': `script-src 'nonce-${nonce}'; object-src 'none'; base-uri 'none'`,
  };
  return new Response(markup, { status, headers });
}

/**
 * The list and the status line start empty, and the script fills them. The script finds the fields
 * by their names, `name` and `text`. Their greatest lengths, 60 and 2000, are those that the
 * service checks again, so a change has to be made in both places.
 */
export function filmPage({ id, title, author, address }: Film): Response {
  return page(
    title,
    `<h1>${escapeHtml(title)}</h1>
<p>${author ? `${escapeHtml(author)} would like to know what you think.` : 'What do you think?'} Pause where you want to say something.</p>
<video controls playsinline preload="metadata" src="${escapeHtml(address)}"></video>
<form><input name="name" placeholder="Your name" aria-label="Your name" autocomplete="name" maxlength="60">
<input name="text" required aria-label="Comment" autocomplete="off" maxlength="2000"><button>Send</button></form>
<div role="status"></div><ul></ul>`,
    { script: `const api = '/api/review/${id}';${SCRIPT}` },
  );
}

/**
 * A function rather than one kept answer, because the body of a `Response` can be read only once.
 */
export const noFilmPage = () =>
  page('Gone', '<h1>This video is no longer shared</h1><p>Ask whoever sent you the link for a new one.</p>', {
    status: 404,
  });
