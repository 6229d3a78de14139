/** What has to be written under a film of a design, for its song and for music in its clips. */
import { type DesignDocument, pagesOf } from '../../core';

/** One line each, which no other repeats. */
export function designCredits(doc: DesignDocument): string[] {
  const layers = pagesOf(doc).flatMap((page) => page.layers);
  const clips = layers.map((layer) => (layer.type === 'video' && layer.credit) || '');
  return [...new Set([doc.music?.credit ?? '', ...clips].join('\n').split('\n'))].filter(Boolean);
}
