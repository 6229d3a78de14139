/** Choosing a username: whether it is free shows while it is typed. */
import { html } from 'lit-html';
import * as v from 'valibot';
import { byId } from '../../base';
import { closeDlg, showDialog } from './dialog';
import { currentRecord, postAccount, takeRecord } from './record';
import { LONGEST, refusalOf, UN_ERR } from './usernames';

/**
 * How long the typing has to pause before the site is asked.
 */
const TYPING_MS = 250;
/** The name that goes with what somebody shares in the community, as JSON. */
const AUTHOR = 'wzcm.author';

const Checked = v.object({ ok: v.boolean(), error: v.optional(v.string()) });

const FORMS = {
  pick: {
    title: 'Pick a username',
    words: 'Almost done. This is your name on Velmoran, shown on what you share in the community.',
    verb: 'Create my account',
  },
  change: {
    title: 'Change your username',
    words: 'This is the name people see on what you share.',
    verb: 'Save',
  },
};

/**
 * Writes only when nothing is stored, so a name that is already there stays, also after a change
 * of username.
 */
function rememberAuthor(name: string | undefined): void {
  try {
    if (name && localStorage.getItem(AUTHOR) === null) localStorage.setItem(AUTHOR, JSON.stringify(name));
  } catch {
    // It can be typed there, too.
  }
}

/** The name of a deleted account doesn't go with what is shared later. */
export function forgetAuthor(): void {
  try {
    localStorage.removeItem(AUTHOR);
  } catch {
    // Then none was remembered.
  }
}

/**
 * Rejects when the network fails or the answer isn't JSON of the expected shape; `check` turns
 * that into `null`. Nothing is cached, since a free name can be taken a moment later.
 */
async function askSite(name: string): Promise<v.InferOutput<typeof Checked>> {
  const answer = await fetch(`/api/account/check?u=${encodeURIComponent(name)}`, { cache: 'no-store' });
  return v.parse(Checked, await answer.json());
}

/** @param change Whether there is a name already. */
export function askUsername(suggest: string, change: boolean): void {
  const { title, words, verb } = FORMS[change ? 'change' : 'pick'];
  // Compared in lower case: whoever is called `Anna` and types `anna` is told that it is their
  // name now, and the button stays off.
  const taken = change ? currentRecord()?.username?.toLowerCase() : undefined;
  let hint = { text: '3 to 20 letters, numbers, _ or .', kind: '' };
  let ready = false;
  // Numbers the checks, so that only the newest may change the hint.
  let checks = 0;
  let typing = 0;

  const typed = () => byId<HTMLInputElement>('wzaUn').value.trim();
  const say = (text: string, kind: '' | 'good' | 'bad', isReady: boolean) => {
    hint = { text, kind };
    ready = isReady;
    draw();
  };

  // If `ann` starts check 1 and `anna` check 2, a late answer to the first finds `own` 1 against
  // `checks` 2 and is dropped. The number goes up before the early returns, so a name refused
  // right here also outdates an earlier answer.
  const check = async () => {
    const own = ++checks;
    const name = typed();
    if (taken && name.toLowerCase() === taken) return say('That’s your username now.', '', false);
    const wrong = refusalOf(name);
    if (wrong) return say(UN_ERR.get(wrong)!, 'bad', false);
    say('Checking…', '', false);
    // `null` means that the site couldn't be asked. The name may then be tried all the same.
    const answer = await askSite(name).catch(() => null);
    if (own !== checks) return;
    // The site decides when the name is saved.
    if (!answer) say('', '', true);
    else if (answer.ok) say(`@${name} is free`, 'good', true);
    else say(UN_ERR.get(answer.error) ?? 'Pick another one.', 'bad', false);
  };

  const save = async () => {
    // Otherwise a pause in typing just before the click would start a new check in the middle of
    // saving.
    clearTimeout(typing);
    // An answer to a check would open the button again.
    checks++;
    ready = false;
    draw();
    const answer = await postAccount('username', { username: typed() }).catch(() => null);
    // A failed request and an unknown code both end in the general text. The button opens again,
    // so that saving can be repeated.
    if (!answer?.ok) return say(UN_ERR.get(answer?.error) ?? 'That didn’t work. Try again.', 'bad', true);
    // The name is saved by now, so the record is updated before the dialog is looked at.
    takeRecord(answer);
    rememberAuthor(answer.username);
    if (draw()) closeDlg(true);
  };

  // Each input starts the wait afresh; only the last one within a pause leads to a check.
  const type = () => {
    clearTimeout(typing);
    typing = window.setTimeout(() => {
      if (draw()) void check();
    }, TYPING_MS);
  };

  // `suggest` doesn't change between redraws, so lit-html leaves the input alone and what has been
  // typed survives each `draw`.
  const draw = showDialog('username', () => ({
    title,
    body: html`<p>${words}</p>
      <div class="field"><div class="un"><span aria-hidden="true">@</span><input type="text" id="wzaUn" aria-label="Username" aria-describedby="wzaH"
          maxlength=${LONGEST} value=${suggest} autocapitalize="none" autocomplete="off" spellcheck="false" @input=${type}
          @keydown=${(event: KeyboardEvent) => {
            if (event.key === 'Enter' && !event.isComposing) byId('wzaGo').click();
          }}></div>
        <p class="hint ${hint.kind}" id="wzaH" role="status">${hint.text}</p></div>`,
    foot: html`<button type="button" class="btn primary" id="wzaGo" ?disabled=${!ready} @click=${save}>${verb}</button>`,
  }));
  // A name that is filled in fires no input event, so it is checked here, once the field exists.
  // Without one, the button stays off until somebody types.
  if (suggest) void check();
}
