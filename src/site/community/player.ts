/** Plays one shared sound at a time. Nothing is loaded before. */
import { listen } from '../../base';
import { type CommunityItem, soundOf } from './service';

export class Player {
  private readonly audio = new Audio();
  private id = '';

  constructor(changed: () => void, failed: () => void) {
    this.audio.preload = 'none';
    for (const type of ['play', 'pause', 'ended']) listen(this.audio, type, changed);
    listen(this.audio, 'error', () => {
      if (!this.id) return;
      this.id = '';
      failed();
      changed();
    });
  }

  plays(item: CommunityItem): boolean {
    return this.id === item.id && !this.audio.paused;
  }

  toggle(item: CommunityItem): void {
    if (this.plays(item)) {
      this.stop();
      return;
    }
    if (this.id !== item.id) {
      this.id = item.id;
      this.audio.src = soundOf(item) ?? '';
    }
    // Pressing the next one at once is no failure; a file that is gone is told by its event.
    this.audio.play().catch(() => {});
  }

  stop(): void {
    this.audio.pause();
  }
}
