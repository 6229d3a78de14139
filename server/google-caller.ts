/** Whose request it is, and what they have allowed. */
export interface Caller {
  folder: string;
  email: string;
  scope: string;
}

/** Google's form of a refusal. */
export function refuse(status: number, reason: string): Response {
  const error = { code: status, message: reason, errors: [{ reason, message: reason }] };
  return Response.json({ error }, { status });
}
