declare global {
  interface Window {
    /** The dashboard or workbook that the user worked with last. Scripts of authors and the data portal reach it here. */
    reportInstance?: unknown;
  }
}

/** Makes a running report the page's own, now and whenever the user turns to it. Returns the function that ends that. */
export function takeInstance(place: HTMLElement, instance: object): () => void {
  const take = () => {
    window.reportInstance = instance;
  };
  take();
  place.addEventListener('pointerdown', take, true);
  return () => {
    place.removeEventListener('pointerdown', take, true);
    if (window.reportInstance === instance) window.reportInstance = undefined;
  };
}
