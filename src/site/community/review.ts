/** For those who look after the community: what is new, and what visitors have reported. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { counted, listen } from '../../base';
import { ownPlace } from '../place';
import css from './community.css?inline';
import { ageText, apart, joined, KIND_NAMES, lengthText, sizeText } from './kinds';
import { icon, kindIcon, oncePressed, spinner, sureButton } from './parts';
import { adminKey, api, type CommunityItem, fetchFile, Refused, readItems, soundOf, thumbOf } from './service';
import { toast } from './toast';

/** As many come with each page. */
const AT_ONCE = 100;
/**
 * How long a row that has been dealt with stays visible, greyed out, before the list is loaded
 * again.
 */
const REDRAW_MS = 500;
const NO_KEY = 'This page needs your private review link. Open the link you were given once on this device.';
const WRONG_KEY = 'That review key isn’t right. Open your private review link again.';

/**
 * One answer of the service, made readable: both lists have passed readItems(), and both amounts
 * are bytes.
 */
interface Queue {
  readonly pending: readonly CommunityItem[];
  readonly live: readonly CommunityItem[];
  readonly used: number;
  readonly max: number;
}

/** The private link holds the key behind "#", where no server and no record of visited pages sees it. */
function takeKey(): boolean {
  // Takes the key wherever it stands behind "#": "#key=ab-1" and "#x=2&key=ab-1" both give "ab-1".
  // Letters, digits, "_" and "-" belong to it; it ends at the first other character.
  const key = /[#&]key=([\w-]+)/.exec(location.hash)?.[1];
  if (!key) return false;
  adminKey.set(key);
  // Takes the key out of the address bar and this history entry. The query goes too, as only the
  // path is kept. replaceState() fires no hashchange, so the listener below isn't set off by it.
  history.replaceState(history.state, '', location.pathname);
  return true;
}

/**
 * Keeps one page of the queue at a time. load() fetches it, draw() shows it from `queue`, `files`
 * and `done`, and fetchAll() adds pictures and sounds as they come. Each decision ends in another
 * load(), so the lists shown are the service's own.
 */
export function review(host: HTMLElement): void {
  takeKey();
  const root = ownPlace(css, host);
  // Counted from 0.
  let page = 0;
  // Has no value until the first load() succeeds, so draw() must not run before that.
  let queue: Queue;
  /** What is hidden is shown to nobody without the key, so each file is fetched with it. */
  let addresses: string[] = [];
  // Object addresses by item id; an item without one shows its icon.
  const files = new Map<string, string>();
  // Ids dealt with since the last load(). Their rows can't be pressed a second time.
  const done = new Set<string>();

  const show = (content: TemplateResult) =>
    void render(
      html`<div class="cm cmpage cmreview"><header class="cmhead"><h2>${icon('check')}Community moderation</h2></header><div class="cmbody" @click=${oncePressed}>${content}</div></div>`,
      root,
    );
  const wait = () => show(html`<div class="cmwait">${spinner}</div>`);

  async function load(): Promise<void> {
    // Without a key, no request is made.
    if (!adminKey.get()) return show(html`<p>${NO_KEY}</p>`);
    try {
      const answer = await api('admin/queue', { page });
      const { max, used } = answer;
      queue = {
        pending: readItems(answer['pending']),
        live: readItems(answer['live']),
        used: Number(used) || 0,
        max: Number(max) || 0,
      };
    } catch (error) {
      // Only this refusal means a wrong key; a lost connection or a server error asks people to
      // try again instead.
      const isWrong = error instanceof Refused && error.code === 'not allowed';
      return show(html`<p role="alert">${isWrong ? WRONG_KEY : 'Couldn’t load the list. Try again.'}</p>`);
    }
    // Object addresses hold their files in memory until revoked. This waits for the new answer, so
    // a failed request throws away nothing that was fetched.
    for (const address of addresses) URL.revokeObjectURL(address);
    // A new array, not an emptied one: fetchAll() compares it with its own to learn that its page
    // is out of date.
    addresses = [];
    files.clear();
    done.clear();
    // The rows show at once with icons, and the files follow one by one.
    draw();
    await fetchAll();
  }

  async function fetchAll(): Promise<void> {
    // Remembers which load this run belongs to.
    const mine = addresses;
    // One file after another, those hidden after reports first.
    for (const item of [...queue.pending, ...queue.live]) {
      const address = thumbOf(item) ?? soundOf(item);
      if (!address) continue;
      // Turns the address back into the part that fetchFile() wants: ".../file/ab1/thumb" gives
      // "thumb", while ".../file/ab1" gives undefined and so the file itself.
      const part = /\/(thumb|preview)$/.exec(address)?.[1];
      const blob = await fetchFile(item, part).catch(() => null);
      // Another page shows meanwhile.
      if (mine !== addresses) return;
      // A file that couldn't be fetched leaves its row with the icon and doesn't stop the others.
      if (!blob) continue;
      const url = URL.createObjectURL(blob);
      addresses.push(url);
      files.set(item.id, url);
      draw();
    }
  }

  const turn = (by: number) => () => {
    page = Math.max(0, page + by);
    wait();
    scrollTo({ top: 0 });
    void load();
  };

  function draw(): void {
    const { live, max, pending, used } = queue;
    // With 1.5 GB used of 2 GB this is "75.0". An unknown limit of 0 would divide by zero, and
    // more than the limit stays at 100 so that the bar keeps its width.
    const share = max > 0 ? Math.min(100, (used / max) * 100).toFixed(1) : '0';
    // On page 2 this is 200, so 37 items are headed "201–237". Only the public list is counted
    // this way.
    const from = page * AT_ONCE;
    // Rows are keyed by id, so an element stays with its item when others go. Otherwise a delete
    // button pressed once could end up, still armed, beside another item.
    const rows = (items: readonly CommunityItem[], isPublic: boolean) =>
      html`<ul class="cmqueue">${repeat(
        items,
        ({ id }) => id,
        (item) => row(item, isPublic),
      )}</ul>`;
    show(html`<p>Everything people share is public straight away. Delete anything you don’t want; it’s gone for everyone at once. You can also delete from the <a href="/community">community page</a> on this device: open an item and press Delete for everyone.</p>
      <p class="store">Storage used: ${sizeText(used)} of ${sizeText(max)}</p><div class="bar"><i style="width:${share}%"></i></div>
      ${
        pending.length > 0
          ? html`<h3>Hidden after reports (${pending.length})</h3>
        <p class="note warn">3 different visitors reported these, so they’re hidden. Put them back or delete them.</p>${rows(pending, false)}`
          : nothing
      }
      <h3>Public, newest first${live.length > 0 ? ` (${from + 1}–${from + live.length})` : ''}</h3>
      ${live.length > 0 ? rows(live, true) : html`<p>Nothing shared yet.</p>`}
      <div class="btnrow">${page > 0 ? html`<button class="btn" @click=${turn(-1)}>Newer</button>` : nothing}
        ${live.length === AT_ONCE ? html`<button class="btn" @click=${turn(1)}>Older</button>` : nothing}</div>`);
  }

  function row(item: CommunityItem, isPublic: boolean): TemplateResult {
    const { at, author, desc, id, kind, meta, note, reports, size, tags, title, uses } = item;
    // Wraps a call for a button: locked while it runs, freed again if it fails. After success the
    // row stays locked through `done` until load() brings the new list.
    const act = (call: () => Promise<unknown>) => async (button: HTMLButtonElement) => {
      button.disabled = true;
      try {
        await call();
        done.add(id);
        draw();
        setTimeout(() => void load(), REDRAW_MS);
      } catch {
        button.disabled = false;
        toast('That didn’t work. Try again.', 'warn');
      }
    };
    const decide = (action: string) => act(() => api('admin/decide', { id, action, note: '' }));
    const look = kind === 'look' ? ` (${meta.look === 'grade' ? 'colour grade' : '.cube LUT'})` : '';
    const file = files.get(id);
    // Decides whether the fetched file goes into a picture or an audio element.
    const isPicture = thumbOf(item) !== null;
    const isDone = done.has(id);
    // joined() drops empty and false parts, so whatever isn't known leaves no gap.
    const about = joined(
      KIND_NAMES[kind][0] + look,
      sizeText(size),
      lengthText(meta.dur),
      meta.w && meta.h ? `${meta.w} × ${meta.h}` : '',
      author && `by ${apart(author)}`,
      ageText(at),
      tags.length > 0 && `tags: ${tags.join(', ')}`,
      isPublic && `used ${counted(uses, 'time')}`,
    );
    return html`<li class=${isDone ? 'done' : ''} ?inert=${isDone}>
      <div class="thumb ${kind} ${kind === 'image' ? 'see' : ''}">${file && isPicture ? html`<img src=${file} alt="">` : kindIcon(kind)}</div>
      <div>${note ? html`<p class="note warn">${note}${reports > 0 ? ` (${counted(reports, 'report')})` : ''}</p>` : nothing}
        <b>${title}</b>${desc ? html`<p>${desc}</p>` : nothing}<small>${about}</small>
        ${file && !isPicture ? html`<audio controls preload="none" src=${file}></audio>` : nothing}
        <div class="btnrow">${sureButton({
          label: 'Delete',
          sure: 'Delete for good? Click again',
          classes: 'btn danger',
          run: act(() => api(`delete/${id}`, {})),
        })}
          <button class="btn" @click=${(event: Event) => decide(isPublic ? 'unpublish' : 'approve')(event.currentTarget as HTMLButtonElement)}>${isPublic ? 'Hide for now' : 'Put it back'}</button>
          <a class="btn ghost" href="/?community=${id}" target="_blank" rel="noopener">Open in the editor</a></div></div></li>`;
  }

  const begin = () => {
    page = 0;
    wait();
    void load();
  };
  // The link may be opened while this page already shows that it needs one.
  listen(window, 'hashchange', () => {
    // A change of the address without a key in it leaves the page as it is.
    if (takeKey()) begin();
  });
  begin();
}
