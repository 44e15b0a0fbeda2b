/**
 * Lets only one run of a job go on at a time. Who asks while one runs gets the run after it, together with all others who
 * ask meanwhile: the current one may have looked too early.
 */
export function joinRuns(job: () => Promise<void>): () => Promise<void> {
  let current: Promise<void> | undefined;
  let next: Promise<void> | undefined;
  const start = () => {
    current = job().finally(() => {
      current = undefined;
    });
    return current;
  };
  return () => {
    if (!current) return start();
    next ??= current
      .catch(() => {})
      .then(() => {
        next = undefined;
        return start();
      });
    return next;
  };
}
