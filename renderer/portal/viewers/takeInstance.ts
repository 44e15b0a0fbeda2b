declare global {
  interface Window {
    /** The dashboard or workbook that the user worked with last. Scripts of authors and the data portal reach it here. */
    reportInstance?: unknown;
  }
}

/** Those that run, the one used last at the end. */
const running = new Set<object>();

/** Makes a running report the page's own, now and whenever the user turns to it. Returns the function that ends that. */
export function takeInstance(place: HTMLElement, instance: object): () => void {
  const take = () => {
    running.delete(instance);
    running.add(instance);
    window.reportInstance = instance;
  };
  take();
  place.addEventListener('pointerdown', take, true);
  return () => {
    place.removeEventListener('pointerdown', take, true);
    running.delete(instance);
    if (window.reportInstance === instance) window.reportInstance = [...running].at(-1);
  };
}
