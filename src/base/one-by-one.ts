/** For work that may not overlap: each begins when the one before has ended, however that went. */
export function oneByOne(): <T>(work: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const done = last.then(work);
    // What came of it may be an hour of sound, which must not wait here for the next work.
    last = done.then(
      () => {},
      () => {},
    );
    return done;
  };
}
