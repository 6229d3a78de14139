/**
 * The objects on the window through which code outside the editor drives it: the community script, the
 * self-test, test pages. Member names are part of the interface.
 */

const ALIASES: Readonly<Record<string, string>> = { __velmoran: '__quillmar' };

export type HookName = `__${string}`;

/**
 * Adds members to a hook object, making it when it is missing. Operations are passed as they are, since calling
 * one always reaches its outermost link; a getter is read anew each time.
 */
export function publish(name: HookName, members: object): void {
  const scope = globalThis as unknown as Record<string, object>;
  scope[name] ??= {};
  const alias = ALIASES[name];
  if (alias) scope[alias] = scope[name];
  const described = Object.getOwnPropertyDescriptors(members);
  for (const member of Object.values(described)) member.configurable = true;
  Object.defineProperties(scope[name], described);
}
