/** How long an answer says that it is; 0 when it doesn't. */
export function announcedSize({ headers }: Response): number {
  // Of a packed answer, the length says how long it was on its way, not how long it is.
  return headers.has('Content-Encoding') ? 0 : Number(headers.get('Content-Length') ?? 0);
}

/** Reads an answer to its end and tells how far it is, as far as that can be known. */
export function readBody(response: Response, progress?: (fraction: number) => void): Promise<Blob> {
  const size = announcedSize(response);
  let received = 0;
  const counted = response.body?.pipeThrough(
    new TransformStream<Uint8Array, Uint8Array>({
      transform(piece, out) {
        received += piece.length;
        if (size > 0) progress?.(Math.min(1, received / size));
        out.enqueue(piece);
      },
    }),
  );
  // The browser keeps large bodies on disk.
  return new Response(counted).blob();
}
