/** The little film on the start page, with a drawn timeline that follows it and jumps to where it is pressed. */

import { clamp, listen, query } from '../../base';
import { currentView, onRoute } from '../current-view';

const FILM = '/demo/demo.mp4';
/** What an arrow key moves, in seconds. */
const STEP = 1;

export function installSampleFilm(): void {
  const film = query<HTMLVideoElement>('#uxDemo video');
  const line = query('#uxDemo .tl0');
  const playhead = query('#uxDemo .now');
  if (!film || !line || !playhead) return;
  const still = matchMedia('(prefers-reduced-motion: reduce)');

  const follow = () => {
    const part = film.duration > 0 ? film.currentTime / film.duration : 0;
    playhead.style.left = `${part * 100}%`;
    line.setAttribute('aria-valuenow', String(Math.round(part * 100)));
  };
  let frame = 0;
  const run = () => {
    follow();
    frame = requestAnimationFrame(run);
  };
  // It plays while the start page shows, unless somebody has stopped it.
  let wanted = !still.matches;
  const update = () => {
    if (wanted && currentView() === 'home') {
      // Loaded only now, so that an address that leads to an editor doesn't pay for it.
      if (!film.src) film.src = FILM;
      film.play().catch(() => {});
    } else {
      film.pause();
    }
  };
  /** To a place from 0 to 1. */
  const jump = (place: number) => {
    if (film.duration > 0) {
      film.currentTime = clamp(place, 0, 1) * (film.duration - 0.05);
    } else if (!film.src) {
      // Nobody has played it yet.
      listen(film, 'loadedmetadata', () => jump(place), { once: true });
      film.preload = 'auto';
      film.src = FILM;
    }
  };
  const step = (seconds: number) => jump((film.currentTime + seconds) / (film.duration || 1));

  listen(film, 'play', () => {
    cancelAnimationFrame(frame);
    run();
  });
  listen(film, 'pause', () => cancelAnimationFrame(frame));
  listen(film, 'seeked', follow);
  listen(film, 'error', () => {
    const frameAround = film.closest<HTMLElement>('.win');
    if (frameAround) frameAround.hidden = true;
  });
  listen(film, 'click', () => {
    wanted = film.paused;
    update();
  });
  listen(still, 'change', () => {
    wanted = !still.matches;
    update();
  });
  listen(line, 'pointerdown', (event) => {
    const box = line.getBoundingClientRect();
    jump((event.clientX - box.left) / box.width);
  });
  listen(line, 'keydown', (event) => {
    if (event.key === ' ') film.click();
    else if (event.key === 'ArrowRight') step(STEP);
    else if (event.key === 'ArrowLeft') step(-STEP);
    else return;
    event.preventDefault();
  });
  const slider = {
    role: 'slider',
    tabindex: '0',
    'aria-label': 'Position in the sample',
    'aria-valuenow': '0',
  };
  for (const [name, value] of Object.entries(slider)) line.setAttribute(name, value);
  onRoute(update);
  update();
}
