/** What the page knows of the music tools before anybody has opened one. */
import { fileTakers, go, linkTargets, publish, toolRunners, type ViewKey, views } from '../shell';
import { firstSteps } from './first-steps';
import { music } from './later';
import { installProjects } from './projects/install';

/** In the order of their tabs. */
const BUILT: readonly ViewKey[] = ['music', 'beats', 'keys', 'metro', 'tuner'];

const isMidi = ({ name }: File) => /\.midi?$/i.test(name);

export function addMusicRows(): void {
  installProjects();
  publish('__keys', {});
  views.add(...BUILT.map((id) => ({ id, wing: music, ...firstSteps[id] })));
  fileTakers.add({
    id: 'keys',
    suits: (files) => files.some(isMidi),
    claims: isMidi,
    open: music.fn('openMidi'),
    // Sound goes where it goes from all other music tools.
    drop: (files) =>
      files.some(isMidi) ? music.fn('openMidi')(files) : fileTakers.find('audio')?.open(files, 'dropped'),
  });
  const openSong = async ([file]: File[]) => {
    const { sgOpenFile } = await music();
    go('music');
    if (file) await sgOpenFile(file);
  };
  // Songs come here only when the view shows or somebody sends them.
  fileTakers.add({ id: 'music', suits: () => false, open: openSong });
  linkTargets.add({ id: 'music', open: openSong });
  toolRunners.add({
    id: 'bpm',
    async run() {
      const { chooseSong } = await music();
      go('music');
      await chooseSong();
    },
  });
}
