/** Several people edit one design, through a link. */
import { html, nothing } from 'lit-html';
import { icon, listen, publish } from '../../../shell';
import {
  designKeys,
  headerButtons,
  IM,
  imDraw,
  imOpenProject,
  imStartDoc,
  moreRows,
  openDesign,
  overlays,
  pressTakers,
  recordParts,
  refreshHeader,
  replaceDesign,
  rightSections,
  scheduleDesignSave,
} from '../../core';
import { IMC, isCutOff, isLive, NO_CONNECTION, peersHere } from './collab';
import { COMMENT_KEY, COMMENT_PRESS, COMMENTS, initial, PINS, toggleCommentMode } from './comments';
import { docTick, imConnect, leaveRoom, watchNetwork } from './connection';
import { shareDialog } from './dialog';
import { touchDesign, watchComposing } from './edits';
import { noteLeft, originToKeep } from './left-off';
import { followPointer, PEERS } from './people';
import { imJoin, imShareStart } from './share';

/**
 * Others beyond these get no badge, but peopleCount still counts them.
 */
const MOST_BADGES = 5;

function shareState(): string {
  if (!openDesign()?.room) return 'Share';
  // "Live" needs an open connection on which the room's greeting has been taken in. Until then,
  // and between attempts, it is "Shared".
  return isLive() ? 'Live' : 'Shared';
}

/** What narrow windows show in place of all that: how many people are here, or that the connection has gone. */
function peopleCount(): string | typeof nothing {
  // In an attribute, lit-html takes this as a sign to leave the attribute out altogether, so a
  // design without a room has no data-here.
  if (!openDesign()?.room) return nothing;
  return isCutOff() ? '!' : String(peersHere().length + 1);
}

const shareTitle = () => (openDesign()?.room && isCutOff() ? NO_CONNECTION : 'Edit together');

/**
 * The comments button calls toggleCommentMode through a function of its own: handed over directly,
 * it would get the click event as its argument and take it for "on" each time.
 */
const buttons = () => html`<span class="impeers" id="imPeers">${peersHere()
  .slice(0, MOST_BADGES)
  .map(({ name, color }) => html`<i style="background:${color}" title=${name}>${initial(name)}</i>`)}</span>
  <button class="btn ${IM.commentMode ? 'on' : 'ghost'} icon" id="imCmtB" title="Comments" aria-label="Comments"
    aria-pressed=${IM.commentMode ? 'true' : 'false'} @click=${() => toggleCommentMode()}>${icon('chat')}</button>
  <button class="btn ${openDesign()?.room ? 'on' : 'ghost'}" id="imShareB" title=${shareTitle()}
    data-here=${peopleCount()} @click=${shareDialog}>${icon('people')}<span class="lbl">${shareState()}</span></button>`;

/** Narrow windows have no room for the buttons. */
const isBarShort = () => document.getElementById('imCmtB')?.offsetParent === null;

/**
 * Puts the live parts into the core by wrapping its functions. Whatever replaces the open design
 * first gets a last docTick, while the old design is still there to be looked at and sent, and the
 * room is left only once the other design has really been opened.
 */
export function installLive(): void {
  recordParts.add({ id: 'live', keep: originToKeep, opened: noteLeft, isShared: isLive });
  imOpenProject.extend('editing together', (next) => async (id) => {
    docTick();
    const opened = await next(id);
    if (!opened) return false;
    // This comes before imConnect, which does nothing for a code that is already connected. It
    // also clears the comments of the design before, which disconnectCollab alone would keep.
    leaveRoom();
    const room = openDesign()?.room;
    if (room) imConnect(room);
    refreshHeader();
    return true;
  });
  // For designs that begin without a connection to a room. When the start fails, the old design
  // stays connected, and only the header is refreshed.
  const alone =
    <Given extends unknown[]>(begin: (...given: Given) => Promise<boolean>) =>
    async (...given: Given) => {
      docTick();
      const started = await begin(...given);
      if (started) leaveRoom();
      refreshHeader();
      return started;
    };
  imStartDoc.extend('editing together', alone);
  replaceDesign.extend('editing together', alone);
  scheduleDesignSave.extend('editing together', (next) => () => {
    // Without this mark, look would return early and the edit would not be taken into the shared
    // copy.
    touchDesign();
    next();
  });
  imDraw.extend('editing together', (next) => () => {
    // A drag changes the design at each movement, long before it is a step.
    if (IM.drag) touchDesign();
    next();
  });
  overlays.add(PINS, PEERS);
  pressTakers.add(COMMENT_PRESS);
  designKeys.add(COMMENT_KEY);
  rightSections.add(COMMENTS);
  headerButtons.add({ id: 'editing together', body: buttons });
  moreRows.add(
    {
      id: 'edit together',
      order: 220,
      icon: 'people',
      label: 'Edit together…',
      shown: isBarShort,
      run: shareDialog,
    },
    {
      id: 'comments',
      order: 230,
      icon: 'chat',
      label: () => (IM.commentMode ? 'Done with comments' : 'Comments'),
      shown: isBarShort,
      run: () => toggleCommentMode(),
    },
  );
  publish('__velmoranImage', { IMC, imShareStart, imConnect, imJoin });
}

/** Once the view is there. */
export function startLive(): void {
  followPointer();
  watchComposing();
  watchNetwork();
  // The timer looks every 100 ms, so the last edits may not have been seen yet when the page goes.
  // This takes them in and, if the connection stands, tries to send them.
  listen(window, 'pagehide', docTick);
}
