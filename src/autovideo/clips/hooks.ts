/** The way to the clips from a phone's video editor, which has no room for tabs. */
import { arrive } from '../../shell';
import { videoTools } from '../../video/core';

export function install(): void {
  videoTools.add({
    id: 'vClips',
    place: 'apart',
    icon: 'clips',
    label: 'Clips',
    title: 'Short clips from a long video',
    press: () => void arrive('clips'),
    dock: [940, 'Clips'],
  });
}
