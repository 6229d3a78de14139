/** Ways to begin that stand in the empty video editor itself, where windows have no room for its six choices. */
import { html, type TemplateResult } from 'lit-html';
import { icon } from '../shell';
import './start-ways.css';

/** The first one, over the whole width. */
export const wideWay = (drawing: string, title: string, text: string, run: () => void): TemplateResult =>
  html`<button class="startway wide" @click=${run}>${icon(drawing)}<b>${title}</b><small>${text}</small></button>`;

export const smallWay = (id: string, label: string, run: () => void): TemplateResult =>
  html`<button class="btn startway" id=${id} @click=${run}>${label}</button>`;
