/** Work that waits for a task of its own. */
export interface PlannedTask {
  /** Settles when the work is done, or called off. */
  done: Promise<void>;
  callOff(): void;
}

/** Does work in a task of its own, so that a page with many widgets answers its user between them. */
export function inNextTask(work: () => void): PlannedTask {
  let callOff!: () => void;
  const done = new Promise<void>((resolve, reject) => {
    const timer = setTimeout(() => {
      try {
        resolve(work());
      } catch (error) {
        reject(error);
      }
    });
    callOff = () => {
      clearTimeout(timer);
      resolve();
    };
  });
  return { done, callOff };
}
