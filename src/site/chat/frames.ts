/** What the chat's server sends. */
import * as v from 'valibot';

const id = v.string();
/**
 * An oversized number such as 1e999 comes out of JSON.parse as Infinity, which `finite` refuses.
 */
const count = v.pipe(v.number(), v.finite());
const Message = v.object({ id, name: v.string(), text: v.string(), at: v.union([v.number(), v.string()]) });
export type ChatMessage = v.InferOutput<typeof Message>;

/**
 * `t` chooses the one shape to check. Extra keys are dropped, but a single bad message makes the
 * whole `hist` frame fail.
 */
const Frame = v.variant('t', [
  v.object({ t: v.literal('hist'), msgs: v.array(Message), online: v.optional(count) }),
  v.object({ t: v.literal('msg'), m: Message }),
  v.object({ t: v.literal('online'), n: count }),
  v.object({ t: v.literal('pong'), n: v.optional(count), online: v.optional(count) }),
  v.object({ t: v.literal('hide'), id }),
  v.object({
    t: v.literal('tr'),
    id,
    to: v.string(),
    text: v.optional(v.string()),
    err: v.optional(v.string()),
  }),
  v.object({ t: v.literal('reported'), id }),
  v.object({ t: v.literal('err'), e: v.string() }),
]);
export type ChatFrame = v.InferOutput<typeof Frame>;

/** `null` for what isn't known here: a newer server may say more. */
export function readFrame(data: unknown): ChatFrame | null {
  try {
    // Data that isn't JSON throws here just as a wrong shape does, so both end as `null`.
    return v.parse(Frame, JSON.parse(String(data)));
  } catch {
    return null;
  }
}
