/** The editor's own buttons. Each shows once what it does is provided. */
import { pickFiles } from '../../../shell';
import { captionsMenu } from '../auto/captions/menu';
import { recordVoiceover, vRemovePauses, vSplitScenes, vTts } from '../auto/later';
import { vDuplicateSel } from '../edit/clipboard';
import { vFreeze } from '../edit/freeze';
import { vMarker } from '../edit/markers';
import { vDeleteSel } from '../edit/remove';
import { vSplit } from '../edit/split';
import { shortcutsDialog, vImport, vPause, vProjects } from '../operations';
import { editPoints, vSeek } from '../playhead';
import { vPlay } from '../preview/playback';
import { saveFramePng } from '../preview/save-frame';
import { vRedo, vUndo } from '../project';
import { historyMenu } from '../project/history';
import { startNewVideo } from '../project/projects-dialog';
import { exportMenu, runMenu, textMenu, type VideoTool } from '../tables';
import { vDuration } from '../time';
import { zoomBy, zoomToFit } from '../timeline/zoom';
import { VX } from '../vx';

/** How much a press on a zoom button changes the timeline's scale. */
export const ZOOM_STEP = 1.6;

/** Two times closer than this are the same edit point. */
const SAME_POINT = 0.01;

/**
 * Waits for the picker and hands what it yields straight to `vImport`. The "Add media" button
 * presses this wrapper, so its entry names `vImport` under `needs`.
 */
export async function addMedia(): Promise<void> {
  await vImport(await pickFiles());
}

/**
 * The three jumps below go through here, so each one pauses before it seeks.
 */
function moveTo(t: number): void {
  vPause();
  vSeek(t, true);
}

export function goToStart(): void {
  moveTo(0);
}

/**
 * Takes the last point that lies more than SAME_POINT before the playhead, which counts on
 * `editPoints` being in ascending order. With points at 0, 2 and 5 and the playhead at 2.005 the
 * limit is 1.995, so 2 counts as the present point and the jump goes to 0. Where no point lies
 * before, it goes to 0 as well.
 */
export function previousEditPoint(): void {
  moveTo(editPoints().findLast((point) => point < VX.time - SAME_POINT) ?? 0);
}

/**
 * The mirror of the jump back: the first point more than SAME_POINT after the playhead. From 1.995
 * the limit is 2.005, so with points at 0, 2 and 5 it goes to 5. With no point left ahead it goes
 * to `vDuration()`.
 */
export function nextEditPoint(): void {
  moveTo(editPoints().find((point) => point > VX.time + SAME_POINT) ?? vDuration());
}

/**
 * The table is built once, when the module loads, so what can change later stands in it as a
 * function or getter that reads `VX` or a menu anew. `press` receives the button that was pressed;
 * entries that open a menu pass it on.
 */
export const VIDEO_TOOLS: readonly VideoTool[] = [
  // The file bar
  {
    id: 'vProjB',
    place: 'project',
    icon: 'folder',
    label: 'Projects',
    title: 'All your video projects',
    press: vProjects,
  },
  {
    id: 'vNewB',
    place: 'project',
    icon: 'plus',
    title: 'Start a new video. This one stays saved in Projects.',
    // There is no `label` here and the title is two sentences long, so the button gets a short
    // name of its own.
    name: () => 'New video',
    press: startNewVideo,
  },
  {
    id: 'vUndo',
    place: 'history',
    icon: 'undo',
    title: 'Undo (Ctrl+Z)',
    press: vUndo,
    // Has to be a function: the undo list starts out empty, and a plain comparison would keep the
    // answer from when the table was built.
    enabled: () => VX.undo.length > 0,
    dock: [1800, 'Undo'],
  },
  {
    id: 'vRedo',
    place: 'history',
    icon: 'redo',
    title: 'Redo (Ctrl+Shift+Z)',
    press: vRedo,
    enabled: () => VX.redo.length > 0,
    dock: [1810, 'Redo'],
  },
  { id: 'vHist', place: 'history', icon: 'resume', title: 'History', press: historyMenu },
  { id: 'vKeys', place: 'history', icon: 'help', title: 'Keyboard shortcuts (?)', press: shortcutsDialog },
  {
    id: 'vExport',
    place: 'export',
    cls: 'primary',
    icon: 'export',
    label: 'Export',
    title: 'Export (Ctrl+S)',
    press: (button) => runMenu(exportMenu, button),
    needs: {
      // A getter, so that the rows are counted at each read. A plain value would miss rows added
      // to the menu after the table was built.
      get provided() {
        return exportMenu.rows().length > 0;
      },
    },
    on: 'content',
  },

  // Adding things
  {
    id: 'vAdd',
    place: 'add',
    order: 100,
    icon: 'insfile',
    label: 'Add media',
    title: 'Add videos, photos or music',
    press: addMedia,
    needs: vImport,
    dock: [100, 'Add'],
  },
  {
    id: 'vTextB',
    place: 'add',
    order: 300,
    line: true,
    icon: 'text',
    label: 'Text',
    title: 'Add a title (T)',
    press: (button) => runMenu(textMenu, button),
    needs: {
      get provided() {
        return textMenu.rows().length > 0;
      },
    },
    dock: [400, 'Text'],
  },
  {
    id: 'vCapB',
    place: 'add',
    order: 400,
    icon: 'cc',
    label: 'Captions',
    title: 'Captions',
    press: captionsMenu,
    dock: [500, 'Captions'],
  },
  {
    id: 'vVoice',
    place: 'add',
    order: 600,
    menu: 'uxmSound',
    icon: 'mic',
    label: 'Voiceover',
    title: 'Record a voiceover at the playhead',
    press: recordVoiceover,
    dock: [1200, 'Voiceover'],
  },
  {
    id: 'vTts',
    place: 'add',
    order: 610,
    menu: 'uxmSound',
    icon: 'tts',
    label: 'Voice from text',
    title: 'Turn typed text into a voiceover',
    press: vTts,
    dock: [1300, 'Voice'],
  },
  {
    id: 'vPauses',
    place: 'add',
    order: 700,
    menu: 'uxmSmart',
    icon: 'silence',
    label: 'Remove pauses',
    title: 'Cut out the silent gaps between words',
    press: vRemovePauses,
    on: 'content',
  },
  {
    id: 'vScenes',
    place: 'add',
    order: 710,
    menu: 'uxmSmart',
    icon: 'scenes',
    label: 'Scenes',
    title: 'Split the clip wherever the shot changes',
    // Wrapped so that the button `press` receives isn't passed on as the first argument of
    // `vSplitScenes`.
    press: () => vSplitScenes(),
    on: 'content',
  },

  // Under the picture
  {
    id: 'vStart',
    place: 'apart',
    icon: 'start',
    label: 'Go to start',
    title: 'Go to start (Home)',
    press: goToStart,
    on: 'content',
  },
  {
    id: 'vBack',
    place: 'transport',
    icon: 'start',
    title: 'Previous edit point (Up)',
    press: previousEditPoint,
    on: 'content',
  },
  {
    id: 'vPlay',
    place: 'transport',
    cls: 'play',
    // Shows what a press would do, not the present state: 'pause' while the video plays.
    icon: () => (VX.playing ? 'pause' : 'play'),
    title: 'Play or pause (Space)',
    // Follows the state like the icon does, whereas the title names both actions.
    name: () => (VX.playing ? 'Pause (Space)' : 'Play (Space)'),
    press: vPlay,
    on: 'content',
  },
  {
    id: 'vFwd',
    place: 'transport',
    icon: 'end',
    title: 'Next edit point (Down)',
    press: nextEditPoint,
    on: 'content',
  },
  {
    id: 'vShot',
    place: 'picture',
    order: 900,
    icon: 'camera',
    title: 'Save this frame as PNG',
    press: saveFramePng,
    on: 'content',
  },

  // Over the timeline
  {
    id: 'vSplit',
    place: 'edit',
    icon: 'cut',
    label: 'Split',
    title: 'Split at the playhead (S). Shift+S splits every track.',
    // Called without arguments, since the pressed button would otherwise arrive as its first one.
    press: () => vSplit(),
    on: 'content',
    dock: [700, 'Split'],
  },
  {
    id: 'vDup',
    place: 'edit',
    icon: 'copy',
    label: 'Duplicate',
    optional: true,
    title: 'Duplicate (Ctrl+D)',
    press: vDuplicateSel,
    on: 'selection',
  },
  {
    id: 'vDel',
    place: 'edit',
    icon: 'del',
    label: 'Delete',
    title: 'Delete (Delete)',
    press: () => vDeleteSel(),
    on: 'selection',
    dock: [800, 'Delete'],
  },
  {
    id: 'vFreeze',
    place: 'edit',
    icon: 'freeze',
    label: 'Freeze',
    optional: true,
    title: 'Freeze frame (F)',
    press: vFreeze,
    on: 'content',
  },
  {
    id: 'vMark',
    place: 'edit',
    icon: 'flag',
    label: 'Marker',
    optional: true,
    title: 'Add a marker (M)',
    press: vMarker,
    on: 'content',
  },
  {
    id: 'vZout',
    place: 'zoom',
    icon: 'zout',
    title: 'Zoom out (-)',
    // 1 / 1.6 is 0.625, the inverse of the step in, so the two factors cancel out: 0.625 × 1.6 =
    // 1.
    press: () => zoomBy(1 / ZOOM_STEP),
  },
  {
    id: 'vZin',
    place: 'zoom',
    icon: 'zin',
    title: 'Zoom in (+)',
    press: () => zoomBy(ZOOM_STEP),
  },
  { id: 'vZfit', place: 'zoom', icon: 'fit', title: 'Fit (0)', press: zoomToFit },
];
