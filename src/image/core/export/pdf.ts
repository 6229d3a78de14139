/** PDF files whose pages are one picture each. */

export interface PdfPage {
  /** The bytes of a JPEG file, as they go into the document. */
  readonly jpg: Uint8Array | Blob;
  /** Its size in pixels. */
  readonly iw: number;
  readonly ih: number;
  /** The page's size in points, which the picture fills. */
  readonly pw: number;
  readonly ph: number;
}

/** A page as the file writes it. */
export interface PdfParts {
  /** The entries of its boxes. */
  readonly boxes: string;
  /** What the picture's dictionary says beside its length. */
  readonly picture: string;
  readonly data: Uint8Array | Blob;
  /** Draws the picture, whose name is Im0. */
  readonly content: string;
}

/** Catalogue and page list; then each page has three objects: itself, its picture, its content. */
const FIRST_PAGE = 3;
const OBJECTS = 3;

const encoder = new TextEncoder();
const bytesOf = (part: PdfPage['jpg']) => (part instanceof Blob ? part.size : part.byteLength);

export function pdfFile(pages: readonly PdfParts[]): Blob {
  const parts: BlobPart[] = [];
  const offsets: number[] = [];
  let length = 0;
  const write = (part: string | PdfPage['jpg']) => {
    const data = typeof part === 'string' ? encoder.encode(part) : part;
    parts.push(data as BlobPart);
    length += bytesOf(data);
  };
  const object = (head: string, stream?: string | PdfPage['jpg']) => {
    offsets.push(length);
    write(`${offsets.length} 0 obj\n${head}`);
    if (stream !== undefined) {
      write('\nstream\n');
      write(stream);
      write('\nendstream');
    }
    write('\nendobj\n');
  };

  // Letters beyond ASCII tell programs that the file isn't plain text.
  write('%PDF-1.4\n%âãÏÓ\n');
  object('<< /Type /Catalog /Pages 2 0 R >>');
  const kids = pages.map((_, i) => `${FIRST_PAGE + OBJECTS * i} 0 R`);
  object(`<< /Type /Pages /Kids [${kids.join(' ')}] /Count ${pages.length} >>`);
  for (const [i, { boxes, picture, data, content }] of pages.entries()) {
    const at = FIRST_PAGE + OBJECTS * i + 1;
    object(
      `<< /Type /Page /Parent 2 0 R ${boxes} /Resources << /XObject << /Im0 ${at} 0 R >> >> /Contents ${at + 1} 0 R >>`,
    );
    object(`<< /Type /XObject /Subtype /Image ${picture} /Length ${bytesOf(data)} >>`, data);
    object(`<< /Length ${content.length} >>`, content);
  }

  const start = length;
  const count = offsets.length + 1;
  const places = offsets.map((offset) => `${String(offset).padStart(10, '0')} 00000 n \n`);
  write(`xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}`);
  write(`trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF`);
  return new Blob(parts, { type: 'application/pdf' });
}

export function imPdfPages(pages: readonly PdfPage[]): Blob {
  return pdfFile(
    pages.map(({ jpg, iw, ih, pw, ph }) => ({
      boxes: `/MediaBox [0 0 ${pw} ${ph}]`,
      picture: `/Width ${iw} /Height ${ih} /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode`,
      data: jpg,
      content: `q ${pw} 0 0 ${ph} 0 0 cm /Im0 Do Q`,
    })),
  );
}

export function imPdf(jpg: PdfPage['jpg'], pw: number, ph: number, iw: number, ih: number): Blob {
  return imPdfPages([{ jpg, pw, ph, iw, ih }]);
}
