/** The page on which the samples are painted; `make-demo.ts` asks it for pictures. */
import '../../src/shell/theme.css';
import { film } from './film';
import { birdOnBranch, bunnyInGrass, bunnyPhoto, meadow, type Scene } from './scenes';

const SCENES = { meadow, bird: birdOnBranch, bunny: bunnyInGrass, photo: bunnyPhoto, film };
export type SceneName = keyof typeof SCENES;

const canvas = document.querySelector('canvas')!;
const g = canvas.getContext('2d')!;
let scene: Scene;

const stage = {
  /** Prepares a scene; answers how long it lasts. */
  async set(name: SceneName, width: number, height: number): Promise<number> {
    await Promise.all(
      ['700 40px "Bricolage Grotesque"', '650 40px "Instrument Sans"'].map((font) => document.fonts.load(font)),
    );
    canvas.width = width;
    canvas.height = height;
    scene = SCENES[name](width, height);
    return scene.seconds;
  },
  /** One frame, as the text of a JPEG file. */
  frame(seconds: number, quality = 0.96): string {
    g.setTransform(1, 0, 0, 1, 0, 0);
    scene.draw(g, seconds);
    return canvas.toDataURL('image/jpeg', quality).split(',')[1]!;
  },
};
export type Stage = typeof stage;
Object.assign(window, { stage });
