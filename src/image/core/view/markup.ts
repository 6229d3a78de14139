/** The view's parts, whose ids are part of the interface between rooms. */
import { html } from 'lit-html';

/**
 * Most of these are empty containers that the drawing functions look up by id and fill, so they
 * must be in the document before `startImageView` runs. The editor begins hidden; `showEditor`
 * swaps it with the start screen.
 */
export function imageView() {
  return html`
  <div id="imStart" class="imstart"></div>
  <div id="imEditor" hidden>
    <div class="filebar" id="imBar"></div>
    <div class="work">
      <div class="pane imside">
        <div id="imTabs" role="tablist" aria-label="Panels"></div>
        <div id="imLeft" role="tabpanel"></div>
      </div>
      <div class="pane" id="imTools" role="toolbar" aria-label="Tools" aria-orientation="vertical"></div>
      <div id="imStage">
        <canvas id="imCanvas" tabindex="0" aria-label="Design"></canvas>
        <textarea id="imEdit" hidden spellcheck="false" aria-label="Text"></textarea>
      </div>
      <aside class="pane" id="imRight" aria-label="Properties"></aside>
      <div class="pane impages" id="imPages"></div>
    </div>
  </div>`;
}
