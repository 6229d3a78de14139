/** One sound at a time can be listened to before it is taken. */
import { audioBufferOf, getAudioContext, masterOutput, type PlanarAudio } from '../../audio/dsp';
import { queryAll, stopOtherPlayers } from '../../shell';

let previewSource: AudioBufferSourceNode | null = null;
let previewAudio: HTMLAudioElement | null = null;
/** Of a file that isn't on the site. */
let address: string | null = null;

/** Told once, by whatever way the sound ends; `failed` when it can't be played. */
type Ended = (failed: boolean) => void;
let whenEnded: Ended | undefined;

/** Ends what plays, and takes the mark from its row. */
export function stopPreview(): void {
  end(false);
}

function end(failed: boolean): void {
  const [source, audio, tell] = [previewSource, previewAudio, whenEnded];
  whenEnded = undefined;
  previewSource = previewAudio = null;
  source?.stop();
  audio?.pause();
  if (address) URL.revokeObjectURL(address);
  address = null;
  for (const row of queryAll('.lbrow.playing')) row.classList.remove('playing');
  tell?.(failed);
}

/** Starts in place of what plays. Whoever marks a row as playing does it afterwards. */
export function previewSound(sound: PlanarAudio, ended?: Ended): void {
  begin(ended);
  const source = new AudioBufferSourceNode(getAudioContext(), { buffer: audioBufferOf(sound) });
  source.connect(masterOutput());
  source.onended = () => {
    if (previewSource === source) stopPreview();
  };
  source.start();
  previewSource = source;
}

/** The same with a file, which may be long: it plays while it loads. */
export function previewFile(file: string | Blob, ended?: Ended): void {
  begin(ended);
  const audio = new Audio();
  const endThis = (failed: boolean) => {
    if (previewAudio === audio) end(failed);
  };
  audio.onended = () => endThis(false);
  audio.onerror = () => endThis(true);
  audio.src = typeof file === 'string' ? file : (address = URL.createObjectURL(file));
  previewAudio = audio;
  audio.play().catch(() => endThis(true));
}

function begin(ended?: Ended): void {
  stopPreview();
  stopOtherPlayers('preview');
  whenEnded = ended;
}
