/** The brand kit as people set it. Every change is kept at once. */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type LibraryKind, libAddFiles, libList } from '../../../library';
import {
  arrive,
  type Choice,
  fieldRow,
  loadView,
  openDialog,
  selectRow,
  showToast,
  tickRow,
  withBusy,
} from '../../../shell';
import { edit, prepareRender, TEXT_FONTS, UNDO_ACTION, VX, vDuration, vPause } from '../../../video/core';
import { clearLogo } from '../../fit-texts';
import { withoutText } from '../missing';
import { brandMedia, goneFromLibrary, layBrand } from './apply';
import { brandGet, brandIsEmpty, brandSet, type VideoBrandKit } from './kit';

/**
 * Shows the brand kit as a form and, when asked, lays it on the open video. One kit object is
 * shared by the rows of the form and the button: a choice is written into it and stored straight
 * away, and the button hands over the same object, so the video gets what was chosen last. Nothing
 * in the video changes until then. The corner codes are read by letter in `logoPlace`: a first `t`
 * means top, a last `l` means left.
 */
const CORNERS: readonly Choice[] = [
  ['tr', 'Top right'],
  ['tl', 'Top left'],
  ['br', 'Bottom right'],
  ['bl', 'Bottom left'],
];
/**
 * Parts of the frame's width: 0.2 makes the logo 216 pixels wide in a frame of 1080. The kit's
 * schema takes 0.01 to 1 and falls back to 0.14 for anything else.
 */
const SIZES: readonly Choice[] = [
  [0.1, 'Small'],
  [0.14, 'Medium'],
  [0.2, 'Large'],
];
const OPACITIES: readonly Choice[] = [
  [1, 'Solid'],
  [0.9, 'A little'],
  [0.7, 'More'],
  [0.5, 'Half'],
];

/**
 * The video view has to be there before the length is asked for. With no clips and no intro or
 * outro, a logo would have nothing to lie over, so the kit just stays stored.
 */
async function addToVideo(kit: VideoBrandKit): Promise<void> {
  await arrive('video');
  if (vDuration() === 0 && !kit.intro && !kit.outro) {
    showToast('Brand saved. Add a video and it goes on top.');
    return;
  }
  if (brandIsEmpty(kit)) {
    showToast('Set up your brand kit first.');
    return;
  }
  vPause();
  try {
    // All the waiting is done here, so that the callback of `edit` below can change the project in
    // one go.
    const media = await withBusy('Adding your brand', async () => {
      await prepareRender(VX);
      return brandMedia(kit);
    });
    edit(() => {
      layBrand(kit, media, VX);
      clearLogo(VX);
    });
    // A deleted file doesn't stop the rest: the parts still found have been laid by now, and the
    // message names the others.
    const gone = goneFromLibrary(kit, media);
    if (gone.length > 0) showToast(`Brand added ${withoutText(gone)}`, 'warn', UNDO_ACTION);
    else showToast('Brand added to this video', '', UNDO_ACTION);
  } catch (error) {
    console.error('[brand]', error);
    showToast("Couldn't add the brand.", 'warn');
  }
}

export async function vBrandKit(): Promise<void> {
  // It brings the fonts, whichever editor this was opened over.
  const [files] = await Promise.all([libList(), loadView('video')]);
  const kit = brandGet();
  // Stores the whole kit after each change, so closing the dialog discards nothing.
  const change = (changes: Partial<VideoBrandKit>) => {
    Object.assign(kit, changes);
    brandSet(kit);
  };

  const fileRow = (
    id: string,
    label: string,
    key: 'logo' | 'intro' | 'outro',
    kinds: readonly LibraryKind[],
  ) => {
    const fitting = files.filter(({ kind }) => kinds.includes(kind));
    const choices: Choice[] = [['', 'None'], ...fitting.map(({ id, name }): Choice => [id, name])];
    // A select has no `null`, so 'None' is the empty string here and turns back into the `null`
    // that the kit keeps for no file.
    return selectRow(id, label, choices, kit[key] ?? '', (value) => change({ [key]: value || null }));
  };
  const colourRow = (id: string, label: string, key: 'color' | 'accent') =>
    fieldRow(
      label,
      html`<input type="color" id=${id} .value=${live(kit[key])} @input=${({ target }: Event) =>
        change({ [key]: (target as HTMLInputElement).value })}>`,
      id,
    );
  // With the empty id `brandCaptionStyle` leaves the font of captions alone but still sets their
  // colours.
  const fonts: Choice[] = [
    ['', 'Keep the default'],
    ...TEXT_FONTS.rows().map(({ id, label }): Choice => [id, label]),
  ];

  openDialog({
    title: 'Brand kit',
    sub: 'Set it once. Velmoran can add it to every video you make.',
    width: 560,
    // `Number` matters for size and opacity: stored as text, they would fail the schema and read
    // back as the usual values.
    body: () => html`<div class="cols">
        ${fileRow('bkLogo', 'Logo', 'logo', ['image'])}
        ${selectRow('bkCorner', 'Logo corner', CORNERS, kit.corner, (corner) =>
          change({ corner: corner as VideoBrandKit['corner'] }),
        )}
        ${selectRow('bkSize', 'Logo size', SIZES, kit.size, (size) => change({ size: Number(size) }))}
        ${selectRow('bkOp', 'Logo see-through', OPACITIES, kit.opacity, (opacity) =>
          change({ opacity: Number(opacity) }),
        )}
        ${fileRow('bkIntro', 'Intro', 'intro', ['video', 'image'])}
        ${fileRow('bkOutro', 'Outro', 'outro', ['video', 'image'])}
        ${selectRow('bkFont', 'Caption font', fonts, kit.font, (font) => change({ font }))}
        <div class="cols">
          ${colourRow('bkColor', 'Text colour', 'color')}
          ${colourRow('bkAccent', 'Highlight', 'accent')}
        </div>
      </div>
      <div class="btnrow"><button class="btn" id="bkUp" @click=${() =>
        void libAddFiles(
          'image/*,video/*',
          () => void vBrandKit(),
        )}>Add a logo, intro or outro file</button></div>
      ${tickRow('bkAuto', 'Add my brand to new videos automatically', kit.auto, (auto) => change({ auto }))}`,
    buttons: [
      { label: 'Close', onClick: (close) => close() },
      {
        label: 'Add to this video',
        cls: 'primary',
        onClick(close) {
          close();
          void addToVideo(kit);
        },
      },
    ],
  });
}
