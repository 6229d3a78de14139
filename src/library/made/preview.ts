/** One sound at a time can be listened to before it is taken. */
import { audioBufferOf, getAudioContext, masterOutput, type PlanarAudio } from '../../audio/dsp';
import { queryAll, stopOtherPlayers } from '../../shell';

let previewSource: AudioBufferSourceNode | null = null;
let previewAudio: HTMLAudioElement | null = null;
/** Of a file that isn't on the site. */
let address: string | null = null;

/** Ends what plays, and takes the mark from its row. */
export function stopPreview(): void {
  const [source, audio] = [previewSource, previewAudio];
  previewSource = previewAudio = null;
  source?.stop();
  audio?.pause();
  if (address) URL.revokeObjectURL(address);
  address = null;
  for (const row of queryAll('.lbrow.playing')) row.classList.remove('playing');
}

/** Starts in place of what plays. Whoever marks a row as playing does it afterwards. */
export function previewSound(sound: PlanarAudio): void {
  begin();
  const source = new AudioBufferSourceNode(getAudioContext(), { buffer: audioBufferOf(sound) });
  source.connect(masterOutput());
  source.onended = () => {
    if (previewSource === source) stopPreview();
  };
  source.start();
  previewSource = source;
}

/** The same with a file, which may be long: it plays while it loads. */
export function previewFile(file: string | Blob): void {
  begin();
  const audio = new Audio();
  const end = () => {
    if (previewAudio === audio) stopPreview();
  };
  audio.onended = audio.onerror = end;
  audio.src = typeof file === 'string' ? file : (address = URL.createObjectURL(file));
  previewAudio = audio;
  audio.play().catch(end);
}

function begin(): void {
  stopPreview();
  stopOtherPlayers('preview');
}
