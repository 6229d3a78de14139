/** Clips of the audio editor, from the first edit on. */
import { html } from 'lit-html';
import * as v from 'valibot';
import { type Channels, isAsDecoded, noteDecoded, PLAYED_RATES } from '../../audio/dsp';
import {
  A,
  type AudioClipState,
  clearClip,
  hideResumeButton,
  keepClip,
  mayReplaceClip,
  noteBackup,
  openAudioFile,
  resumeLastClip,
  scheduleSave,
  setAudio,
  showResumeButton,
  startFresh,
  updateUI,
} from '../../audio/editor';
import {
  drawView,
  icon,
  openProjectFile,
  Store,
  showToast,
  viewParts,
  waitMs,
  withBusy,
  yieldToEventLoop,
} from '../../shell';
import { addProjectButtons } from './buttons';
import {
  keepProjects,
  listLast,
  pjDialog,
  pjLeave,
  pjSaveNow,
  pjSaveSoon,
  projectsAction,
  showStored,
  startNewProject,
} from './kinds';
import { adoptClip } from './older-records';
import { pjThumbClip } from './thumbnails';

/** What takes the clip's place tells about itself first. */
const TELL_AFTER_MS = 400;

/**
 * A channel without a single sample is refused, so a clip that was read has some length.
 */
const Sound = v.pipe(v.instance(Float32Array), v.minLength(1));

/**
 * Reading fails only over the sound or its rate; damaged markers, names or credits are replaced by
 * empty ones instead of costing the user the clip. All channels must be equally long: 48000
 * samples beside 47999 are refused.
 */
const clipSchema = v.pipe(
  v.object({
    ch: v.pipe(v.array(Sound), v.minLength(1)),
    // Slower ones than browsers play were opened once, and must not be lost.
    sr: v.pipe(v.number(), v.minValue(1), v.maxValue(PLAYED_RATES.highest)),
    markers: v.fallback(v.array(v.pipe(v.number(), v.finite())), []),
    mnames: v.fallback(v.record(v.string(), v.string()), {}),
    credits: v.fallback(v.array(v.string()), []),
    // Earlier releases didn't note it.
    isAsDecoded: v.fallback(v.boolean(), false),
  }),
  v.check(({ ch }) => ch.every(({ length }) => length === ch[0]?.length)),
);
type Clip = Pick<AudioClipState, 'sr' | 'markers' | 'mnames' | 'credits'> & {
  ch: Channels;
  isAsDecoded: boolean;
};

/** What the empty editor offers to go on with. */
const Session = v.looseObject({ name: v.string(), pid: v.string() });

/**
 * The example clip counts as nothing, so it is neither kept as a project nor asked about.
 */
const hasClip = () => A.len > 0 && !A.isExample;

export function install(): void {
  const clips = keepProjects<Clip>({
    id: 'audio',
    title: 'Audio projects',
    one: 'clip',
    view: 'audio',
    named: {
      // The project's name and the clip's are one value, held in `A.name`. Setting it from either
      // side can't let the two drift apart.
      get name() {
        return A.name;
      },
      set name(name) {
        A.name = name;
        updateUI();
      },
    },
    fresh: () => 'Untitled',
    empty: () => !hasClip(),
    keepsLast: true,
    // A clip without edits is still the file it came from. The keeper then sees no content to
    // store, and leaving it needs no confirmation.
    isElsewhere: () => !A.dirty,
    snap() {
      const { ch, sr, markers, mnames, credits } = A;
      return { ...{ ch: ch ?? [], sr, markers, mnames, credits }, isAsDecoded: isAsDecoded(ch ?? []) };
    },
    // The length in seconds is samples by rate: 96000 at 48000 Hz are 2 s.
    info: ({ ch, sr }) => ({
      dur: (ch[0]?.length ?? 0) / sr,
      sub: ch.length === 1 ? 'Mono' : 'Stereo',
      thumb: pjThumbClip(ch),
    }),
    read: (stored) => v.parse(clipSchema, stored),
    load({ ch, sr, markers, mnames, credits, isAsDecoded: isUnchanged }, name, projectId) {
      // The stored flag is noted for the newly read channels before the editor gets them, so that
      // the next `snap` can report it again.
      if (isUnchanged) noteDecoded(ch);
      // Passing `projectId` tells the extension of `setAudio` below that the clip before has been
      // left already.
      setAudio(ch, sr, name, { markers, mnames, credits, projectId });
    },
    clear() {
      clearClip();
      drawView('audio');
      showResumeButton().catch(() => {});
    },
    noteSaved: noteBackup,
    // This record is how the next visit finds the clip: `pid` names the project that
    // `resumeLastClip` opens.
    noteLast: (pid, { ch, sr, name }) =>
      Store.put('meta', { name, sr, len: ch[0]?.length ?? 0, nch: ch.length, at: Date.now(), pid }),
    async noteRenamed(id, name) {
      const session = v.safeParse(Session, await Store.get('meta'));
      // The record describes only the last clip, so a change to some other project leaves it as it
      // is.
      if (!session.success || session.output.pid !== id) return;
      // A null name means that the project was deleted; the empty editor must then stop offering
      // it.
      if (name === null) await Store.del('meta');
      else await Store.put('meta', { ...session.output, name });
      await showResumeButton();
    },
  });

  addProjectButtons(clips);
  viewParts.add({
    id: 'projects-start',
    view: 'audio',
    place: 'start',
    markup: () => html`<button class="btn ghost lg" id="eProjects" ?hidden=${clips.saved === 0}
      @click=${() => void pjDialog('audio')}>${icon('folder')}Your projects</button>`,
  });

  scheduleSave.provide(() => pjSaveSoon('audio'));
  keepClip.provide(async () => (await pjSaveNow('audio')) !== null);
  startFresh.provide(() => {
    if (A.ch) void startNewProject('audio');
    else showToast('The editor is already empty.');
  });
  // `pjLeave` is called before `next`, while the editor still holds the old clip, because it has
  // to take hold of that one. It isn't awaited, so the new clip appears without waiting for the
  // store.
  setAudio.extend('the clip before is kept', (next) => (ch, sr, name, options = {}) => {
    // One that comes from a project takes the place of a clip that has been left already.
    if (options.projectId === undefined) void pjLeave('audio');
    next(ch, sr, name, options);
  });
  mayReplaceClip.extend('the clip is kept', (next) => async (question) => {
    // Read before the save is awaited, so the message names the clip that was there and not the
    // one replacing it.
    const { name } = A;
    // Without a clip, or when it couldn't be kept, the decision stays with the function that was
    // there before.
    if (!hasClip() || (await pjSaveNow('audio')) === null) return next(question);
    void waitMs(TELL_AFTER_MS).then(() =>
      showToast(`“${name}” is kept in your audio projects`, '', projectsAction('audio')),
    );
    return true;
  });
  // A project file is opened here and answered with false, which ends the matter; any other file
  // goes on to be read as audio.
  openAudioFile.extend(
    'project files',
    (next) => async (file) => ((await openProjectFile(file)) ? false : next(file)),
  );

  // Started once, with failures swallowed, so both places that wait for it below go on even when
  // nothing could be adopted.
  const adopted = adoptClip(clips).catch(() => {});
  resumeLastClip.provide(async () => {
    try {
      const isShown = await withBusy('Restoring', async () => {
        await yieldToEventLoop();
        await adopted;
        // A missing record, or one without a `pid`, fails the check and leads to "Nothing to
        // restore" instead of an error.
        const session = v.safeParse(Session, await Store.get('meta'));
        return session.success && showStored(clips, session.output.pid);
      });
      if (isShown) return;
      showToast('Nothing to restore.');
      // The button goes only when there is nothing to bring back. After an error it stays, so the
      // user can try again.
      hideResumeButton();
    } catch {
      showToast('Could not restore the last session.', 'warn');
    }
  });
  void (async () => {
    // The order matters: adopted clips must be in before the list is read, and that reading sets
    // `clips.saved`, which decides whether the redrawn start view shows its projects button.
    await adopted;
    await listLast(clips);
    drawView('audio');
    await showResumeButton();
    // A blocked store has nothing to offer.
  })().catch(() => {});
}
