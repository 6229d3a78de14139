/** The voices of the clips themselves, which a dub makes quiet. */
import * as v from 'valibot';
import {
  isFilmSound,
  itemFields,
  mediaOf,
  plainNumber,
  type SoundItem,
  type TimelineClip,
  type VideoDocument,
  VX,
} from '../../../core';

declare module '../../../core' {
  interface SoundShape {
    /** A dub has changed its volume from the one to the other. */
    dubbed?: { from: number; to: number };
  }
  interface SoundItem {
    /** It is the project's voice in the language with this code. */
    dub?: string;
  }
}

export function addDubFields(): void {
  itemFields.add(
    { id: 'dubbed', schema: v.object({ from: plainNumber, to: plainNumber }) },
    { id: 'dub', schema: v.string() },
  );
}

/** Its volume without a dub. What was set by hand since then counts. */
function ownVolume({ volume, dubbed }: TimelineClip | SoundItem): number {
  return dubbed && dubbed.to === volume ? dubbed.from : volume;
}

/** Clips whose sound was put on a lane of its own speak there. */
function speaks<T extends TimelineClip>(clip: T, sounds: readonly SoundItem[]): T {
  const sound = sounds.find(({ link }) => link === clip.id);
  if (!sound) return { ...clip, volume: ownVolume(clip) };
  const { fadeIn, fadeOut, vk } = sound;
  return { ...clip, mute: false, volume: ownVolume(sound), fadeIn, fadeOut, vk };
}

/** The video as it was before any dub, to be listened to. */
export function withOwnVoices(project: VideoDocument = VX): VideoDocument {
  const { v1, ovl, audio } = project;
  return {
    ...project,
    v1: v1.map((clip) => speaks(clip, audio)),
    ovl: ovl.map((clip) => speaks(clip, audio)),
    audio: audio
      .filter(({ link }) => link === undefined)
      .map((sound) => ({ ...sound, volume: ownVolume(sound) })),
  };
}

/** Makes all that may speak in the video at most this loud. */
export function quietenOwnVoices(level: number): void {
  const pictures = [...VX.v1, ...VX.ovl].filter((clip) => !('broll' in clip && clip.broll));
  const ids = new Set(pictures.map(({ id }) => id));
  const videos = pictures.filter((clip) => {
    const media = mediaOf(clip);
    return media?.kind === 'video' && media.hasAudio;
  });
  const sounds = VX.audio.filter(({ link }) => link === undefined || ids.has(link)).filter(isFilmSound);
  for (const item of [...videos, ...sounds]) {
    const from = ownVolume(item);
    item.volume = Math.min(from, level);
    item.dubbed = { from, to: item.volume };
  }
}
