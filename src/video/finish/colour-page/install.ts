import { html } from 'lit-html';
import { later, publish } from '../../../shell';
import { inspectedClip, inspectorBlocks, VX, videoTools } from '../../core';
import { histCurve } from './match-curve';

const tools = later(
  () => import('./colour-tools'),
  ({ installColourTools }) => installColourTools(),
);
const matchColour = tools.fn('vColorMatch');

function matchShown(): void {
  const clip = inspectedClip();
  if (clip) void matchColour(clip);
}

export function installColourPage(): void {
  videoTools.add(
    {
      id: 'vCmp',
      place: 'picture',
      order: 500,
      icon: 'compare',
      title: 'Before and after',
      name: () => 'Compare before and after',
      press: () => tools.fn('toggleCompare')(),
      on: 'content',
      pressed: () => VX.compare === true,
      dock: [1410, 'Compare'],
    },
    {
      id: 'vScopeB',
      place: 'picture',
      order: 510,
      icon: 'scope',
      title: 'Scopes',
      press: () => tools.fn('toggleScopes')(),
      on: 'content',
      pressed: () => Boolean(VX.scopes),
      dock: [1420, 'Scopes'],
    },
  );
  inspectorBlocks.add({
    id: 'match-colour',
    sec: 'color',
    order: 100,
    panels: ['video', 'photo'],
    body: () =>
      html`<div class="btnrow"><button class="btn" @click=${matchShown}>Match colour to another clip…</button></div>`,
  });
  publish('__velmoran', { vScopes: tools.fn('vScopes') });
  publish('__velmoranExtra', { vColorMatch: matchColour, clipHist: tools.fn('clipHist'), histCurve });
}
