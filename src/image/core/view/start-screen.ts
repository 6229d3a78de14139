/** The start screen: the user's designs, and ways to begin one. */
import { render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { byId } from '../../../shell';
import { startSections } from '../tables/panels';

export function drawStartScreen(): void {
  render(
    repeat(
      startSections.rows(),
      ({ id }) => id,
      ({ body }) => body(),
    ),
    byId('imStart'),
  );
}
