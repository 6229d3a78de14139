/** Notes that people pin on the page. */
import { html, nothing } from 'lit-html';
import { hintText, promptText, showToast } from '../../../shell';
import {
  docToScreen,
  IM,
  imAll,
  imDraw,
  imGoPage,
  imSetTool,
  newId,
  type Overlay,
  openDesign,
  openProperties,
  type PressTaker,
  type RightSection,
  renderRightPanel,
  type StagePoint,
} from '../../core';
import {
  collabIdentity,
  type DesignComment,
  IMC,
  isOnOpenPage,
  LONGEST_COMMENT,
  namePages,
  openPage,
  pageOf,
} from './collab';
import { sendComment } from './connection';
import { shareDialog } from './dialog';

/** From the place of a comment to the middle of its pin, on the screen. */
const PIN = { away: 12, radius: 12, reach: 14 };
const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

/**
 * A name that is empty or nothing but spaces gives a question mark.
 */
export const initial = (name: string) => name.trim().charAt(0).toUpperCase() || '?';

/**
 * The shift is added after the conversion to the screen, so it is the same at every zoom: a
 * comment that stands at 100, 100 on the screen has the middle of its pin at 112, 88.
 */
const pinOf = ({ x, y }: DesignComment): [x: number, y: number] => {
  const [sx, sy] = docToScreen([x, y]);
  return [sx + PIN.away, sy - PIN.away];
};
/**
 * The filter makes a new array, so whoever sorts the result leaves the order of IMC.comments as it
 * is.
 */
const openOnes = () => IMC.comments.filter(({ done }) => !done);
const onPage = () => openOnes().filter(isOnOpenPage);

/**
 * Without an argument it switches over, with one it sets the mode. Either way no comment stays
 * open.
 */
export function toggleCommentMode(isOn = !IM.commentMode): void {
  IM.commentMode = isOn;
  IM.openComment = null;
  if (isOn) imSetTool('move');
  openProperties(isOn);
  imAll();
}

/**
 * Another design may be opened while the question stands there, so the pid from before is compared
 * with the one after it. If they differ, or no text was given, nothing is added.
 */
async function addComment({ x, y }: StagePoint): Promise<void> {
  const { pid } = IM;
  const text = await promptText('Add a comment', '', { longest: LONGEST_COMMENT });
  const doc = openDesign();
  if (!text || !doc || IM.pid !== pid) return;
  const { name, color } = collabIdentity();
  // This has to come before openPage, which reads the id of the page. With an id, pageOf finds the
  // comment's page even when its number has changed.
  namePages();
  const comment = { id: newId('c'), x, y, ...openPage(), text, name, color, made: Date.now() };
  IMC.comments.push(comment);
  if (!doc.room) {
    const share = { label: 'Share', fn: shareDialog };
    showToast(hintText('Comments are for shared designs. Click Share to invite people.'), '', share);
  }
  // Without a room it is still put among the unsent ones, and welcome sends those once a room has
  // answered, unless leaveRoom has cleared them before.
  sendComment(comment);
  IM.openComment = comment.id;
  renderRightPanel();
  imDraw();
}

/**
 * It goes from the list at once, without waiting for the room. Its entry in IMC.unsent now has
 * "del", so a late echo of the comment as it was is ignored by takeComment and doesn't bring it
 * back.
 */
function resolve(comment: DesignComment): void {
  IMC.comments = IMC.comments.filter(({ id }) => id !== comment.id);
  sendComment({ ...comment, done: true, del: true });
  renderRightPanel();
  imDraw();
}

function show(comment: DesignComment): void {
  const page = pageOf(comment);
  // For a deleted page the number is -1 and no page is found there: the view stays where it is,
  // and the comment is only marked as open.
  if (!isOnOpenPage(comment) && openDesign()?.pages?.[page]) imGoPage(page);
  IM.openComment = comment.id;
  imAll();
}

function pressed(at: StagePoint): void {
  // Pins are drawn in the order of the list, so the last hit is the one that lies on top. The
  // reach is 2 pixels more than the radius, which makes pins a little easier to hit.
  const hit = onPage().findLast((comment) => {
    const [x, y] = pinOf(comment);
    return Math.hypot(at.sx - x, at.sy - y) <= PIN.reach;
  });
  if (hit) show(hit);
  else void addComment(at);
}

export const COMMENT_PRESS: PressTaker = {
  id: 'comments',
  // Moving the page about still works.
  order: -900,
  // In comment mode a press does nothing until it is released, and then opens the pin under it or
  // asks for a new comment. A cancelled press does neither.
  press: () => (IM.commentMode ? { move() {}, release: pressed, cancel() {} } : null),
  cursor: () => (IM.commentMode ? 'copy' : null),
};

export const COMMENT_KEY = {
  id: 'end comments',
  order: -20,
  keys: ['escape'],
  label: 'Done with comments',
  when: () => Boolean(IM.commentMode),
  run: () => toggleCommentMode(false),
};

export const PINS: Overlay = {
  id: 'comments',
  order: 940,
  draw(context) {
    context.font = '700 11px sans-serif';
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    for (const comment of onPage()) {
      const [x, y] = pinOf(comment);
      context.fillStyle = comment.color;
      context.beginPath();
      // With y pointing down, the arc leaves open a tenth of the circle at its bottom, between
      // 0.4π and 0.6π. The line from its end leads to the place of the comment itself, and closing
      // the path draws the other side of the tip.
      context.arc(x, y, PIN.radius, 0.6 * Math.PI, 2.4 * Math.PI);
      context.lineTo(x - PIN.away, y + PIN.away);
      context.closePath();
      context.fill();
      if (comment.id === IM.openComment) {
        context.lineWidth = 2;
        context.strokeStyle = '#fff';
        context.stroke();
      }
      context.fillStyle = '#fff';
      context.fillText(initial(comment.name), x, y + 0.5);
    }
  },
};

/**
 * Ages are rounded, not cut: 90 seconds are "2 min ago". A comment from a computer whose clock is
 * ahead has a negative age and counts as "just now".
 */
function ageText(made: number): string {
  const age = Date.now() - made;
  if (age < MINUTE_MS) return 'just now';
  if (age < HOUR_MS) return `${Math.round(age / MINUTE_MS)} min ago`;
  if (age < DAY_MS) return `${Math.round(age / HOUR_MS)} h ago`;
  return new Date(made).toLocaleDateString();
}

function placeText(comment: DesignComment): string {
  if (isOnOpenPage(comment)) return '';
  const page = pageOf(comment);
  // Pages are counted from 0 in the design but from 1 for people: index 2 is "page 3".
  return page < 0 ? ' · deleted page' : ` · page ${page + 1}`;
}

const card = (comment: DesignComment) => {
  const { id, color, name, made, text } = comment;
  return html`<div class="imcmt ${id === IM.openComment ? 'on' : ''}" data-cid=${id}>
    <button @click=${() => show(comment)}><span><i style="background:${color}"></i><b>${name}</b> <small>${ageText(made)}${placeText(comment)}</small></span>
      <span>${text}</span></button>
    <button class="btn ghost" data-cdone=${id} @click=${() => resolve(comment)}>Resolve</button></div>`;
};

export const COMMENTS: RightSection = {
  id: 'comments',
  order: -100,
  title: 'Comments',
  alone: true,
  when: () => Boolean(IM.commentMode),
  body() {
    const comments = openOnes().sort((a, b) => a.made - b.made);
    const hint = openDesign()?.room ? nothing : ' Share the design first so others can see them.';
    return html`<p class="hint">${hintText('Click anywhere on the page to leave a comment.')}${hint}</p>
      ${comments.length > 0 ? comments.map(card) : html`<p class="hint">No comments yet.</p>`}
      <button class="btn" id="imCmtX" @click=${() => toggleCommentMode(false)}>Done with comments</button>`;
  },
};
