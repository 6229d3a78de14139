/** All tests, in the order in which they run. */
import type { SelfTest } from '../timed-test';
import { testImageEditor } from './image';
import { testBeatMaker, testPianoRoll } from './music';
import { testAudioEncoders, testCanvasBlur, testFileTypes, testStorage, testVideoEncoders } from './platform';
import { testAudioEditor, testAudioExports, testEffects } from './sound';
import { testPhoneVideo, testRecording, testVideoEditor } from './video';

/**
 * One line of the run: `runSelfTest` hands the three fields to `runTimedTest`, which gives the
 * result that is shown and sent.
 */
interface Row {
  /**
   * Stands in the panel and in the report, so a new wording changes both.
   */
  readonly name: string;
  /** In milliseconds; a minute when absent. */
  readonly limit?: number;
  /**
   * Called with an `AbortSignal`; the tests check it after their waits, so that one whose time is
   * up stops touching the editors.
   */
  readonly run: SelfTest;
}

/**
 * The run waits for each row before it starts the next, so a test meets the editors as the earlier
 * ones left them. With a minute for each row without a limit, the limits add up to 1,720 seconds,
 * nearly 29 minutes.
 */
export const SELF_TESTS: readonly Row[] = [
  { name: 'Video encoders', run: testVideoEncoders },
  { name: 'Audio encoders', run: testAudioEncoders },
  { name: 'Canvas blur (backgrounds, glows)', run: testCanvasBlur },
  { name: 'Storage', run: testStorage },
  { name: 'Opening common file types', run: testFileTypes },
  {
    name: 'iPhone video (HEVC, turned) into the editor and out again',
    limit: 120_000,
    run: testPhoneVideo,
  },
  { name: 'Audio effects (all)', limit: 400_000, run: testEffects },
  { name: 'Audio exports (WAV, FLAC, MP3, M4A)', limit: 120_000, run: testAudioExports },
  { name: 'Open, cut and undo in the audio editor', run: testAudioEditor },
  {
    name: 'Video editor: import, title, export MP4, play it back',
    limit: 240_000,
    run: testVideoEditor,
  },
  { name: 'Video editor: record a clip here, edit and export', limit: 240_000, run: testRecording },
  { name: 'Image editor: open, text, blur, export PNG and JPG', run: testImageEditor },
  { name: 'Piano roll: render a melody', limit: 90_000, run: testPianoRoll },
  { name: 'Beat maker: render a beat', limit: 90_000, run: testBeatMaker },
];
