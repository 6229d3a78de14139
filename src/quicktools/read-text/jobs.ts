/** The engine that reads text. It lives as long as its thread, with the languages that it has learnt. */
import deu from '@tesseract.js-data/deu/4.0.0_best_int/deu.traineddata.gz?url';
import eng from '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz?url';
import fra from '@tesseract.js-data/fra/4.0.0_best_int/fra.traineddata.gz?url';
import nld from '@tesseract.js-data/nld/4.0.0_best_int/nld.traineddata.gz?url';
import por from '@tesseract.js-data/por/4.0.0_best_int/por.traineddata.gz?url';
import spa from '@tesseract.js-data/spa/4.0.0_best_int/spa.traineddata.gz?url';
import plainScript from 'tesseract.js-core/tesseract-core-lstm.js?url';
import plainCode from 'tesseract.js-core/tesseract-core-lstm.wasm?url';
import simdScript from 'tesseract.js-core/tesseract-core-simd-lstm.js?url';
import simdCode from 'tesseract.js-core/tesseract-core-simd-lstm.wasm?url';
import { fetchModel } from '../../models';
import { Failure, type JobTools, once } from '../../shell';
import type { OcrLanguage } from './languages';

const DATA: Readonly<Record<OcrLanguage, string>> = { eng, nld, deu, fra, spa, por };

interface Reader {
  Init(path: null, languages: string, mode: number): number;
  End(): void;
  SetVariable(name: string, value: string): void;
  /** Takes the file "/input"; 1 means that it is no picture. */
  SetImageFile(orientation: number, angle: number): number;
  Recognize(monitor: null): void;
  GetUTF8Text(): string;
  MeanTextConf(): number;
}

interface Engine {
  TessBaseAPI: new () => Reader;
  FS: {
    writeFile(path: string, bytes: Uint8Array): void;
  };
}

type CreateEngine = (options: {
  wasmBinary: Uint8Array;
  TesseractProgress(percent: number): void;
  printErr(line: string): void;
}) => Promise<Engine>;

/** A function with one vector instruction, which only machines that have them take. */
const VECTOR_CODE = Uint8Array.of(
  ...[0, 97, 115, 109, 1, 0, 0, 0, 1, 5, 1, 96, 0, 1, 123, 3, 2, 1, 0, 10, 10, 1, 8, 0],
  ...[65, 0, 253, 15, 253, 98, 11],
);

/** The neural reader alone, without the one for old fonts. */
const NEURAL = 1;
const WHOLE_PAGE = '3';

/** Of the picture that is being read. */
let tell: (percent: number) => void = () => {};

const engine = once(async (): Promise<Engine> => {
  const hasVectors = WebAssembly.validate(VECTOR_CODE);
  const [script, code] = hasVectors ? [simdScript, simdCode] : [plainScript, plainCode];
  const [text, wasmBinary] = await Promise.all([script, code].map((address) => fetchModel(address)));
  // A plain script, which a module's thread can load only once it exports something.
  const address = URL.createObjectURL(
    new Blob([text!, '\nexport default TesseractCore;'], { type: 'text/javascript' }),
  );
  try {
    const { default: create } = (await import(/* @vite-ignore */ address)) as { default: CreateEngine };
    return await create({
      wasmBinary: wasmBinary!,
      TesseractProgress: (percent) => tell(percent),
      printErr() {},
    });
  } finally {
    URL.revokeObjectURL(address);
  }
});

async function unpacked(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  // Some servers unpack it on the way.
  if (bytes[0] !== 0x1f || bytes[1] !== 0x8b) return bytes;
  const plain = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip'));
  return new Uint8Array(await new Response(plain).arrayBuffer());
}

const learnt = new Set<OcrLanguage>();
let reader: { api: Reader; languages: string } | null = null;

async function readerFor(
  { FS, TessBaseAPI }: Engine,
  languages: readonly OcrLanguage[],
  tellLoaded: (fraction: number) => void,
): Promise<Reader> {
  const key = languages.join('+');
  if (reader?.languages === key) return reader.api;
  for (const [i, language] of languages.entries()) {
    if (learnt.has(language)) continue;
    tellLoaded(i / languages.length);
    FS.writeFile(`${language}.traineddata`, await unpacked(await fetchModel(DATA[language])));
    learnt.add(language);
  }
  reader?.api.End();
  reader = null;
  const api = new TessBaseAPI();
  if (api.Init(null, key, NEURAL) !== 0) throw new Failure('model');
  reader = { api, languages: key };
  return api;
}

export interface ReadText {
  text: string;
  /** 0 to 100. */
  conf: number;
}

export const ocrJobs = {
  async read(
    { img, langs }: { img: Uint8Array; langs: readonly OcrLanguage[] },
    { progress }: Pick<JobTools, 'progress'>,
  ): Promise<ReadText> {
    progress(0, 'Starting the reader…');
    const open = await engine();
    const api = await readerFor(open, langs, (fraction) =>
      progress(0.05 + 0.1 * fraction, 'Getting the language (only the first time)…'),
    );
    // It counts on from the finding of lines, which is the first third.
    tell = (percent) => {
      const read = Math.max(0, (percent - 30) / 70);
      progress(0.15 + 0.85 * read, `Reading… ${Math.round(100 * read)}%`);
    };
    api.SetVariable('tessedit_pageseg_mode', WHOLE_PAGE);
    api.SetVariable('preserve_interword_spaces', '1');
    open.FS.writeFile('/input', img);
    if (api.SetImageFile(1, 0) === 1) throw new Failure('decode');
    api.Recognize(null);
    return { text: api.GetUTF8Text(), conf: api.MeanTextConf() };
  },
};
