/** Clips and music in the panels at both sides. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { soundLibrary } from '../../../audio/dsp';
import { icon, pickFiles, roundTo } from '../../../shell';
import {
  type BitmapId,
  chipRow,
  type DesignDocument,
  editField,
  editLive,
  IMB,
  type LeftSection,
  layerSlider,
  type RightSection,
  renderRightPanel,
  setLayerProp,
  sliderRow,
  type VideoLayer,
} from '../../core';
import { fillPageWith, imAddVideo } from './clips';
import { designCredits } from './credits';
import { CLIP_FILES } from './files';
import { chooseFreeMusic, chooseSong, removeMusic, USUAL_VOLUME } from './music';
import { clipFile } from './reader';

async function chooseClip(): Promise<void> {
  const [file] = await pickFiles({ accept: CLIP_FILES, multiple: false });
  if (file) await imAddVideo(file);
}

const clipButton = () =>
  html`<button class="btn imwide" @click=${chooseClip}>${icon('film')}Add a video clip</button>`;

/** Below "Upload photos". */
export const ADD_CLIP: LeftSection = { id: 'clips', tab: 'photos', order: 110, body: clipButton };

/**
 * Shown with or without a song, since clips can carry credits of their own.
 */
function credits(doc: DesignDocument): TemplateResult | typeof nothing {
  const lines = designCredits(doc);
  return lines.length > 0
    ? html`<p class="note">Write this under your video: ${lines.join(' · ')}</p>`
    : nothing;
}

function song(doc: DesignDocument): TemplateResult {
  if (!doc.music) {
    return html`<p class="note">Add a song or sound for Play and MP4 downloads.</p>${credits(doc)}`;
  }
  // A song without a stored volume shows the same default that the player and the film's mixer
  // use, so the slider agrees with what is heard.
  const { name, vol = USUAL_VOLUME } = doc.music;
  return html`<div class="imsong">${icon('music')}<span title=${name}>${name}</span>
      <button class="btn icon ghost" title="Remove the music" aria-label="Remove the music" @click=${removeMusic}>${icon('x')}</button></div>
    ${credits(doc)}
    ${sliderRow({
      ...{ key: 'music.vol', label: 'Volume', min: 0, max: 1, step: 0.05, value: vol },
      change: (to) =>
        editLive((open) => {
          if (open.music) open.music.vol = to;
        }),
    })}`;
}

/**
 * The song's part changes with the design, while the buttons below stay. Choosing a file when
 * there is a song replaces it, and free music is offered only where a sound library is provided.
 */
const music = (doc: DesignDocument) => html`${song(doc)}
  <div class="btnrow fill"><button class="btn" @click=${chooseSong}>${icon('open')}${doc.music ? 'Change' : 'Add music'}</button>
    ${
      soundLibrary.provided
        ? html`<button class="btn" @click=${chooseFreeMusic}>${icon('music')}Free music</button>`
        : nothing
    }</div>
  ${clipButton()}`;

/** Seconds that the slider offers until the clip has told its length. */
const SOME_LENGTH = 10;
/** So much of a clip is always left. */
const LEAST_REST = 0.5;

/**
 * Kept outside the templates, so that drawing the panel again doesn't read the file again.
 */
const lengths = new Map<BitmapId, number>();

/**
 * Answers at once, because a template can't wait: the known length, or 10 seconds while the file
 * is being read. The panel is drawn again when the real length arrives.
 */
function lengthNow(src: BitmapId): number {
  const known = lengths.get(src);
  const file = IMB.get(src)?.blob;
  // Without a file nothing is remembered, so a later drawing looks for it again.
  if (known !== undefined || !file) return known ?? SOME_LENGTH;
  // Set before reading begins: drawings in the meantime find an entry and don't start a second
  // read. If reading fails, this value stays and there is no new attempt.
  lengths.set(src, SOME_LENGTH);
  void clipFile
    .quietly()
    .then(({ lengthOf }) => lengthOf(file))
    .then((seconds) => {
      lengths.set(src, seconds);
      renderRightPanel();
    })
    .catch(() => {});
  return SOME_LENGTH;
}

function clip(layer: VideoLayer): TemplateResult {
  const { id, src, start = 0 } = layer;
  // While the length is unknown this is 10 − 0.5 = 9.5 seconds. A clip shorter than half a second
  // gives 0, never a negative end.
  const latest = roundTo(Math.max(0, lengthNow(src) - LEAST_REST), 0.1);
  // Null means a plain rectangle. Corner rounding is offered only then, and disappears once a
  // shape is set.
  const shape = layer.clip ?? null;
  return html`${layerSlider(layer, 'vol', 'Sound', [0, 1, 0.05], 1)}
    ${sliderRow({
      ...{ key: 'start', label: 'Start at', min: 0, max: latest, step: 0.1, unit: 's' },
      value: roundTo(start, 0.1),
      change: (to) => editField(id, 'start', to),
    })}
    ${chipRow(
      [
        [null, 'Rectangle'],
        ['ellipse', 'Circle'],
      ] as const,
      shape === 'ellipse' ? shape : null,
      (to) => setLayerProp(layer, 'clip', to),
    )}
    ${shape ? nothing : layerSlider(layer, 'radius', 'Corner rounding', [0, 100])}
    <button class="btn imwide" @click=${() => fillPageWith(layer)}>Fill the page</button>`;
}

export const MEDIA_FIELDS: readonly RightSection[] = [
  {
    id: 'music',
    order: 850,
    title: 'Music',
    when: ({ layers, tool }) => layers.length === 0 && tool === 'move',
    body: ({ doc }) => music(doc),
  },
  {
    id: 'video',
    order: 200,
    title: 'Video',
    when: ({ layer, tool }) => layer?.type === 'video' && tool === 'move',
    // The cast relies on the condition above, which lets only video layers through.
    body: ({ layer }) => clip(layer as VideoLayer),
  },
];
