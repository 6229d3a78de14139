/** The sounds that lie in a project, wherever it holds them. */

/** All of them, in their order; one that is used twice comes twice. */
export function soundsIn(value: unknown): Float32Array[] {
  if (value instanceof Float32Array) return [value];
  if (typeof value !== 'object' || value === null) return [];
  return Object.values(value).flatMap(soundsIn);
}

const numbers = new WeakMap<Float32Array, number>();
let last = 0;

function numberOf(sound: Float32Array): number {
  const number = numbers.get(sound) ?? ++last;
  numbers.set(sound, number);
  return number;
}

/** Equal texts mean equal projects. Sounds are never changed in place, so a number stands for each. */
export function signOf(project: object): string {
  return JSON.stringify(project, (_, value: unknown) =>
    value instanceof Float32Array ? numberOf(value) : value,
  );
}
