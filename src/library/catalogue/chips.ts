/** By which sounds and music are filtered, in the order in which they are shown. */

export const ALL = 'All';

export const SFX_CATEGORIES: readonly string[] = [
  ALL,
  ...'Transitions, Interface, Game, Comedy, Stingers, Nature, Impacts, Foley, Voice, Sci-fi, Explosions, Weapons, Jingles, Casino, Drums, Phone tones'.split(
    ', ',
  ),
];

export const MUSIC_GROUPS: readonly string[] = [
  ALL,
  ...'Chill, Upbeat, Hip hop, Electronic, Cinematic, Action, Emotional, Ambient, Acoustic, World, Travel, Fun, Retro game, Short intros'.split(
    ', ',
  ),
];
