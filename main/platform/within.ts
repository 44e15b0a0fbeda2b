/** Waits for a promise, but not for ever. */
export function within<Value>(milliseconds: number, promise: Promise<Value>, failure: string): Promise<Value> {
  let timer: NodeJS.Timeout;
  const late = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(failure)), milliseconds);
  });
  return Promise.race([promise, late]).finally(() => clearTimeout(timer));
}
