/** Operations that later rooms extend: whoever calls one always reaches its outermost link. */

// biome-ignore lint/suspicious/noExplicitAny: a function type that every signature fits
type AnyFunction = (...args: any[]) => any;

/** Wraps the form that an operation has so far; what it returns takes that form's place. */
export type Link<F extends AnyFunction> = (next: F) => F;

export interface OperationMembers<F extends AnyFunction> {
  /** Gives the operation its own work. Links may have been added before. */
  provide(base: F): void;
  /** Adds the new outermost link. */
  extend(name: string, link: Link<F>): void;
  /** Whether somebody has provided the operation, so that a control for it may be shown. */
  readonly provided: boolean;
  /** The names of the links, innermost first. */
  readonly links: readonly string[];
}

export type Operation<F extends AnyFunction> = F & OperationMembers<F>;

/**
 * Declares an operation. The owner gives its base here or later by `provide`; calling one that nobody
 * provides throws an error with its name, so that a missing room is never mistaken for a working one. `meanwhile`
 * stands in for the base until then; see `optionalOperation`.
 */
export function operation<F extends AnyFunction>(name: string, base?: F, meanwhile?: F): Operation<F> {
  const links: { name: string; link: Link<F> }[] = [];
  let own = base;
  let outermost: F | null = null;

  // The chain is made anew after each change, on the next call: so links may come before the base.
  const compose = (): F => {
    const first = own ?? meanwhile;
    if (!first) throw new Error(`Nobody provides the operation "${name}".`);
    return links.reduce((next, { link }) => link(next), first);
  };
  const call = ((...args: Parameters<F>) => {
    outermost ??= compose();
    return outermost(...args);
  }) as F;

  Object.defineProperty(call, 'name', { value: name });
  return Object.defineProperties(call, {
    provide: {
      value(given: F) {
        if (own) throw new Error(`The operation "${name}" is provided twice.`);
        own = given;
        outermost = null;
      },
    },
    extend: {
      value(linkName: string, link: Link<F>) {
        if (links.some((known) => known.name === linkName)) {
          throw new Error(`The operation "${name}" is extended twice by "${linkName}".`);
        }
        links.push({ name: linkName, link });
        outermost = null;
      },
    },
    provided: { get: () => own !== undefined },
    links: { get: () => links.map((known) => known.name) },
  }) as Operation<F>;
}

/**
 * Declares an operation that may also be called while nobody provides it: then nothing happens. For work that goes
 * with another's change (redrawing a panel, loading what a project needs), never for what the user asked for.
 */
export function optionalOperation<F extends (...args: never[]) => void | Promise<void>>(
  name: string,
): Operation<F> {
  return operation<F>(name, undefined, (() => {}) as unknown as F);
}
