/** The chat's button and panel. */

import icons from 'virtual:icons?chat,x,globe,flag,check';
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { lineIcon, listen, plainName, query } from '../../base';
import { ownPlace } from '../place';
import css from './chat.css?inline';
import { Connection } from './connection';
import type { ChatFrame, ChatMessage } from './frames';
import { firstRoom, keep, ROOMS, readKept } from './settings';
import { Translations } from './translations';
import { type ChatWords, languagesOf, wordsIn } from './words';

const ERROR_MS = 5000;
/** Whoever reads further up isn't taken away from there. */
const NEAR_END = 60;
/** Where the panel fills the window: phones, also those that are held sideways. */
const SMALL = '(max-width: 35rem), (max-height: 26.25rem)';
const SHEETS = '(max-width: 37.5rem)';
/**
 * In characters. `nameOf` cuts names to their limit as well; for messages, only the field's
 * `maxlength` does.
 */
const LONGEST = { name: 20, message: 400 };
const SHORTEST_NAME = 2;

const isSmall = () => matchMedia(SMALL).matches;
/** In the editor, the chat belongs to the start page. The site's other pages have none. */
const isOnStartPage = () => !query('#view-home') || document.body.dataset['view'] === 'home';
/** Dialogs stand at the foot of small windows, and their buttons where the chat's would be. */
const isUnderSheet = () => (matchMedia(SHEETS).matches || isSmall()) && query('body > main')?.inert === true;

/**
 * Trimmed after the cut, since the twentieth character may be a space.
 */
const nameOf = (text: string): string => plainName(text).slice(0, LONGEST.name).trim();

/** Each name has its colour, the same for everybody. */
export function nameHue(name: string): number {
  // For `ab`: `a` is 97, then 97 × 31 + 98 = 3105, which leaves 225 when divided by 360. The
  // remainder is taken at each step, so the number stays small. Another formula would give
  // everybody a new colour.
  let hue = 0;
  for (const character of name) hue = (hue * 31 + character.charCodeAt(0)) % 360;
  return hue;
}

/**
 * Holds the chat's state and draws all of it again after a change. Clicks and the frames from
 * `Connection` change the fields, `draw` renders them, and `Translations` calls back when a text
 * is ready or has failed. What is being typed lives only in the input itself, so whatever removes
 * the input or changes its purpose has to save the text first. Nothing is on the page before
 * `start`.
 */
export class Chat {
  private readonly host = Object.assign(document.createElement('div'), { id: 'wzchat' });
  private readonly root = ownPlace(css, this.host);
  /**
   * `page` decides the chat's own words and its first room, `reader` the language that messages
   * are translated into.
   */
  private readonly languages = languagesOf(document.documentElement.lang, navigator.languages);
  private readonly words = wordsIn(this.languages.page) ?? wordsIn('en')!;
  /**
   * The callbacks here and below use fields that are set further down, so they may only run once
   * the object is complete.
   */
  private readonly connection = new Connection(
    (frame) => this.receive(frame),
    () => this.lose(),
  );
  private readonly translations = new Translations(
    {
      target: this.languages.reader,
      // Finds nothing once the message has been hidden or the room has changed.
      textOf: (id) => this.messages?.find((message) => message.id === id)?.text,
      // Returns whether the question went out. Its answer comes later, as a `tr` frame in
      // `receive`.
      ask: (id) => this.connection.send({ t: 'tr', id, to: this.languages.reader }),
      changed: () => this.draw(),
      failed: (why) => this.showErr(why),
    },
    readKept('auto') === '1',
  );

  private isOpen = false;
  private room = firstRoom(this.languages.page);
  /**
   * Goes through `nameOf` again, since what is stored need not fit the limits.
   */
  private name = nameOf(readKept('name'));
  /** `null` until the room has told them. */
  private messages: ChatMessage[] | null = null;
  /**
   * `null` while it isn't known: the panel then shows a dash.
   */
  private online: number | null = null;
  /**
   * Filled only by the server's `reported` frames, not by the click.
   */
  private readonly reported = new Set<string>();
  /** What this page has sent and seen come back. */
  private readonly mine = new Set<string>();
  /** On its way: it goes back into the field when it isn't taken. */
  private sent: string | null = null;
  /** What was in the field when it began to ask for a name. */
  private draft = '';
  /** What was in the field when the panel closed. */
  private unsent = '';
  private error = '';
  private errorTimer = 0;

  start(): void {
    document.body.append(this.host);
    listen(this.root, 'keydown', (event) => {
      if (event.key !== 'Escape' || !this.isOpen) return;
      this.toggle(false);
      // On a small window the button is hidden while the panel is open, so it can take the focus
      // only after `toggle` has drawn it.
      query('.wzc-btn', this.root)?.focus();
    });
    // Whether the button shows depends on the body's view, on `inert` and on the window's size.
    // None of them passes through this class, so each has to cause a redraw.
    const fit = () => this.draw();
    const moves = new MutationObserver(fit);
    moves.observe(document.body, { attributeFilter: ['data-view'] });
    moves.observe(query('body > main') ?? document.body, { attributeFilter: ['inert'] });
    listen(window, 'resize', fit);
    // The panel opens again by itself, but without taking the focus from the page. On a small
    // window it would cover everything, so there it waits for a click.
    if (readKept('open') && isOnStartPage() && !isSmall()) this.toggle(true, false);
    else this.draw();
  }

  /**
   * Looked up each time, because the input comes and goes with the panel; `null` while that is
   * closed.
   */
  private get field(): HTMLInputElement | null {
    return query<HTMLInputElement>('form input', this.root);
  }

  /** @param takesFocus Not when it opens by itself. */
  private toggle(isOpen = !this.isOpen, takesFocus = true): void {
    this.isOpen = isOpen;
    keep('open', isOpen ? '1' : '');
    if (isOpen) this.connection.enter(this.room);
    else {
      // All of this has to come before `draw`, which removes the input. A message still on its way
      // goes back into the field first, so that `unsent` can hold it too.
      this.connection.leave();
      this.takeBack();
      this.unsent = this.field?.value ?? '';
      this.translations.forgetAll();
    }
    this.draw(true);
    // The panel comes with a new, empty input, so the text can only be put back after `draw`.
    if (isOpen && this.field) this.field.value = this.unsent;
    if (isOpen && takesFocus) this.field?.focus();
  }

  /**
   * Drops what belongs to the room that is left. With `messages` at `null`, the panel says that it
   * is connecting until the new room sends its `hist` frame. What is being typed stays.
   */
  private enter(room: string): void {
    this.room = room;
    keep('room', room);
    this.messages = null;
    this.online = null;
    this.error = '';
    this.takeBack();
    this.connection.enter(room);
    this.draw();
  }

  /**
   * One input serves for the name and for messages, and `name` decides which: when empty, the
   * field asks for a name. The text is set after `draw`, when the field already has its new
   * purpose.
   */
  private rename(name: string, text: string): void {
    this.name = name;
    keep('name', name);
    this.draw();
    if (!this.field) return;
    this.field.value = text;
    this.field.focus();
  }

  private askName(draft: string): void {
    this.draft = draft;
    // Forgotten here, or a lost connection would put the message into the field that now asks for
    // a name.
    this.sent = null;
    this.rename('', '');
  }

  /** Puts a message that wasn't taken back into its field, unless something new stands there. */
  private takeBack(): void {
    const { sent, field } = this;
    this.sent = null;
    if (sent !== null && field && !field.value.trim()) field.value = sent;
  }

  /**
   * Runs at each loss, while `Connection` goes on trying. The messages stay on show; only the
   * count is no longer known.
   */
  private lose(): void {
    this.takeBack();
    this.translations.forgetAll();
    this.online = null;
    this.showErr('off');
  }

  /**
   * Both have to fit: after a change of name, one's earlier messages count as somebody else's.
   */
  private isMine = ({ id, name }: ChatMessage) => name === this.name && this.mine.has(id);

  /**
   * What may be translated without being asked for; empty until the room has told its messages.
   */
  private others(): string[] {
    return (this.messages ?? []).filter((message) => !this.isMine(message)).map(({ id }) => id);
  }

  /**
   * Each frame ends in the `draw` at the bottom. `hist` and `msg` also draw on the way, because
   * they may have to move the list to its end.
   */
  private receive(frame: ChatFrame): void {
    switch (frame.t) {
      case 'hist':
        this.messages = frame.msgs;
        // A frame without a count keeps the last one. With `??`, a count of 0 is still taken.
        this.online = frame.online ?? this.online;
        this.draw(true);
        this.translations.queueTr(this.others());
        break;
      case 'msg':
        this.add(frame.m);
        break;
      case 'online':
        this.online = frame.n;
        break;
      case 'pong':
        this.online = frame.n ?? frame.online ?? this.online;
        break;
      case 'hide':
        // Stays `null` before the history has come, so the panel doesn't claim that the room is
        // empty.
        this.messages = this.messages?.filter(({ id }) => id !== frame.id) ?? null;
        break;
      case 'tr':
        if (frame.to !== this.languages.reader) break;
        // An error wins over a text, and an answer with neither is a failure, too, with an empty
        // reason.
        if (frame.text && !frame.err) this.translations.showTr(frame.id, frame.text);
        else this.translations.fail(frame.id, frame.err ?? '');
        break;
      case 'reported':
        this.reported.add(frame.id);
        break;
      case 'err':
        this.refuse(frame.e);
    }
    this.draw();
  }

  private add(message: ChatMessage): void {
    // While a message is on its way, the next one under the same name is taken for it; the texts
    // aren't compared. Only then does its id get into `mine`, so this must be known before `sent`
    // is cleared.
    const isEcho = this.sent !== null && message.name === this.name;
    if (isEcho) {
      this.mine.add(message.id);
      this.sent = null;
      // It was about an earlier message: this one has arrived.
      this.error = '';
    }
    this.messages = [...(this.messages ?? []), message];
    // One's own message always moves the list to its end, somebody else's only when the reader is
    // near it.
    this.draw(isEcho);
    if (!isEcho) this.translations.queueTr([message.id]);
  }

  private refuse(code: string): void {
    // Comes first, so that a refused name costs no text: `hello` returns to the field, `askName`
    // keeps it as the draft and empties the field, and once a name is given `hello` stands there
    // again, ready to be sent.
    this.takeBack();
    if (code === 'name') this.askName(this.field?.value ?? '');
    this.showErr(code);
  }

  private showErr(key: string): void {
    const { words } = this;
    const plain = new Map<string, string>([
      ['off', words.off],
      ['trBudget', words.trBudget],
      ['trOff', words.trOff],
    ]);
    // The server's codes are looked up first, then the chat's own three; an unknown key is shown
    // as it is.
    this.error = words.e.get(key) ?? plain.get(key) ?? key;
    // Without this, an error shown three seconds after another would vanish with the first one's
    // timer, after two seconds instead of five.
    clearTimeout(this.errorTimer);
    this.errorTimer = window.setTimeout(() => {
      this.error = '';
      this.draw();
    }, ERROR_MS);
    this.draw();
  }

  /**
   * An arrow function, so that `this` holds when the form calls it. Without a name, what was typed
   * is the name, and the draft then takes its place in the field; with one, it is a message.
   */
  private submit = (event: Event): void => {
    event.preventDefault();
    const field = this.field!;
    const text = field.value.trim();
    if (!text) return;
    if (!this.name) {
      const name = nameOf(text);
      // Measured after `nameOf`, so spaces around a single letter don't help.
      if (name.length < SHORTEST_NAME) {
        this.showErr('name');
        return;
      }
      this.rename(name, this.draft);
      return;
    }
    // When it can't be sent, the text simply stays in the field.
    if (!this.connection.send({ t: 'msg', name: this.name, text })) {
      this.showErr('off');
      return;
    }
    // Kept until the message comes back, so that a refusal or a lost connection can return it to
    // the field.
    this.sent = text;
    field.value = '';
  };

  /** @param toEnd Also when somebody reads further up. */
  private draw(toEnd = false): void {
    const list = query('ol', this.root);
    // Measured before rendering, since a new message makes the list longer. With a height of 1000,
    // 400 of it visible and scrolled to 550, 50 are left and the list follows; scrolled to 500,
    // 100 are left and it stays. Before there is a list, it counts as being at the end.
    const isAtEnd = !list || list.scrollHeight - list.scrollTop - list.clientHeight <= NEAR_END;
    const { words, isOpen } = this;
    // On a small window the open panel covers everything and has its own button to close it.
    const hasButton = isOpen ? !isSmall() : isOnStartPage() && !isUnderSheet();
    // The second click of a double click has a `detail` of 2 and is passed over, or it would close
    // what the first has opened. Clicks from the keyboard have 0 and count.
    render(
      html`<div class="wzc ${isOpen ? 'open' : ''}">
        ${isOpen ? this.panel(words) : nothing}
        <button type="button" class="wzc-btn" ?hidden=${!hasButton} aria-haspopup="dialog" aria-expanded=${isOpen}
          aria-label=${words.chat} @click=${({ detail }: MouseEvent) => detail < 2 && this.toggle()}>${lineIcon(icons['chat']!)}<span class="lbl">${words.chat}</span></button>
      </div>`,
      this.root,
    );
    // Browsers stop at the list's real end, so any number that is large enough will do.
    if (toEnd || isAtEnd) query('ol', this.root)?.scrollTo(0, Number.MAX_SAFE_INTEGER);
  }

  private panel(words: ChatWords): TemplateResult {
    const { messages, name, online, translations } = this;
    const setAuto = () => {
      const isOn = !translations.isAuto;
      keep('auto', isOn ? '1' : '');
      // Gets the messages that are already there, so that switching it on also reaches those and
      // not only new ones.
      translations.setAuto(isOn, this.others());
    };
    // `messages` tells two silences apart: `null` is still connecting, an empty list is a room
    // without messages. `repeat` goes by the id, so a row stays with its message when another one
    // is hidden.
    return html`<section class="wzc-panel" role="dialog" aria-label=${words.title}>
      <header>
        <div><h2>${words.title}</h2><span class="on ${online === null ? 'away' : ''}">${online ?? '–'} ${words.online}</span>
          <button type="button" class="btn ghost icon" aria-label=${words.close} title=${words.close} @click=${() => this.toggle(false)}>${lineIcon(icons['x']!)}</button></div>
        <div class="tools"><select aria-label=${words.room} @change=${({ target }: Event) => this.enter((target as HTMLSelectElement).value)}>${ROOMS.map(
          ([id, label]) => html`<option value=${id} ?selected=${id === this.room}>${label}</option>`,
        )}</select>
          <button type="button" class="btn" aria-pressed=${translations.isAuto} title=${words.auto} @click=${setAuto}>${lineIcon(icons['globe']!)}${words.auto}</button></div>
      </header>
      <ol role="log" aria-live="polite" tabindex="0" aria-label=${words.title}>${
        messages?.length
          ? repeat(
              messages,
              ({ id }) => id,
              (message) => this.msgEl(message),
            )
          : html`<li class="note">${messages ? words.empty : words.conn}</li>`
      }</ol>
      <p class="error" role="alert">${this.error}</p>
      <form @submit=${this.submit}>
        <p class="who">${
          name
            ? html`<b>${name}</b><button type="button" class="lnk" @click=${() => this.askName(this.field!.value)}>${words.change}</button>`
            : html`<span><b>${words.pick}.</b> ${words.rules}</span>`
        }</p>
        <div><input type="text" autocomplete="off" enterkeyhint="send" maxlength=${name ? LONGEST.message : LONGEST.name}
            placeholder=${name ? words.type : words.name} aria-label=${name ? words.type : words.name}>
          <button class="btn">${name ? words.send : words.join}</button></div>
      </form>
    </section>`;
  }

  /**
   * Draws one message from three sources: the message, the state of its translation and whether it
   * was reported. lit-html inserts name and text as plain text, so tags that somebody types appear
   * as typed.
   */
  private msgEl(message: ChatMessage): TemplateResult {
    const { words, translations } = this;
    const { id, name, text, at } = message;
    const isMine = this.isMine(message);
    const { text: translated, isSame, isWaiting, showsOriginal } = translations.stateOf(id);
    const isReported = this.reported.has(id);
    // The empty list of locales leaves the form of the time to the browser's own setting.
    const time = new Date(at).toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' });
    const tr = () =>
      html`<button type="button" class="lnk" ?disabled=${isWaiting} @click=${() => void translations.translate(id)}>${
        isWaiting ? words.trg : words.tr
      }</button>`;
    // The click only sends. The button changes to a tick once the server's `reported` frame has
    // put the id into `reported`.
    const report = () =>
      html`<button type="button" class="btn ghost rep" ?disabled=${isReported} aria-label=${isReported ? words.reported : words.report}
        title=${isReported ? words.reported : words.report} @click=${() => this.connection.send({ t: 'report', id })}>${lineIcon(
          icons[isReported ? 'check' : 'flag']!,
        )}</button>`;
    // The button to translate goes away for one's own messages, for those already in the reader's
    // language and for those that have a translation. The last get a line below that switches
    // between both texts.
    return html`<li>
      <p class="h"><b style="color:hsl(${nameHue(name)} 70% 70%)">${name}${isMine ? ` (${words.you})` : nothing}</b><span>${time}</span>
        <span class="do">${isMine || isSame || translated ? nothing : tr()}${isMine ? nothing : report()}</span></p>
      <p class="body">${translated && !showsOriginal ? translated : text}</p>
      ${
        translated
          ? html`<p class="t">${showsOriginal ? nothing : `${words.trd} · `}<button type="button" class="lnk" @click=${() => translations.toggle(id)}>${
              showsOriginal ? words.showtr : words.orig
            }</button></p>`
          : nothing
      }
    </li>`;
  }
}
