/** What the site has a model for. It is asked once, while the first editor is on its way. */
import { html, nothing } from 'lit-html';
import * as v from 'valibot';
import { once, SERVICES, waitMs } from '../../base';

const KINDS = ['text', 'image', 'transcribe'] as const;
type AiKind = (typeof KINDS)[number];

/** A site that is silent for so long counts as one that has them. */
const PATIENCE_MS = 3000;

const missing = new Set<AiKind>();

async function ask(kind: AiKind): Promise<void> {
  const reply = await fetch(`${SERVICES}/api/ai/${kind}?there`);
  if (v.is(v.object({ there: v.literal(false) }), await reply.json())) missing.add(kind);
}

export const askForAi = once(() =>
  Promise.race([Promise.allSettled(KINDS.map((kind) => ask(kind))), waitMs(PATIENCE_MS)]),
);

/** Whether it is known that the site can't do it. */
export const lacksAi = (kind: AiKind) => missing.has(kind);

export const NO_AI = "The AI isn't set up on this site.";

/** Stands above what needs it. */
export const noAiNote = (kind: AiKind) => (lacksAi(kind) ? html`<p class="note">${NO_AI}</p>` : nothing);
