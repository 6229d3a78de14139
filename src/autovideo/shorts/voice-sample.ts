/** Lets a voice be heard before a short is made with it. */
import { audioBufferOf, getAudioContext, masterOutput } from '../../audio/dsp';
import { fmtPercent, showToast } from '../../shell';
import { ttsProgress } from '../../video/core';
import { outside } from './outside';

const USUAL = 'Hear it';

export class VoiceSample {
  label = USUAL;
  private source: AudioBufferSourceNode | null = null;
  /**
   * Number of the latest request. Each `play` keeps its own and compares after waiting, which is
   * how an overtaken one notices.
   */
  private turn = 0;

  constructor(private readonly changed: () => void) {}

  /**
   * Any label but the usual one means that loading is under way; during playback it is already
   * back to usual.
   */
  get isBusy(): boolean {
    return this.label !== USUAL;
  }

  async play(text: string, voice: string, speed: number): Promise<void> {
    this.stop();
    const mine = ++this.turn;
    const tell = (label: string) => {
      if (mine !== this.turn) return;
      this.label = label;
      this.changed();
    };
    const report = (fraction: number) => tell(`Downloading voice ${fmtPercent(fraction)}`);
    // One reporter is shared by everything that loads a voice, so it is cleared below only while
    // it is still this one.
    ttsProgress.report = report;
    tell('Loading…');
    try {
      await outside.loadVoice(voice);
      tell('Loading…');
      const { audio, sampling_rate: sr } = await outside.speak(text, voice, speed);
      // Another sample or a stop may have come while waiting; without this check, two voices could
      // sound at once.
      if (mine !== this.turn) return;
      this.source = new AudioBufferSourceNode(getAudioContext(), {
        buffer: audioBufferOf({ ch: [audio], sr }),
      });
      this.source.connect(masterOutput());
      this.source.start();
    } catch {
      if (mine === this.turn) showToast("Couldn't load the voice. Check your connection.", 'warn');
    } finally {
      if (ttsProgress.report === report) ttsProgress.report = null;
      tell(USUAL);
    }
  }

  stop(): void {
    // Raising the number also silences a request that is still loading and has no source to stop
    // yet.
    this.turn++;
    this.label = USUAL;
    this.source?.stop();
    this.source = null;
  }
}
