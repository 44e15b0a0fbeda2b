import { storage } from '../shell/core/storage';

const KEY = 'formDesigned';

/** Tells the other windows that a form has another name or other fields. */
export const tellFormDesigned = (): void => storage.set(KEY, String(Date.now()));

/** Returns the function that ends it. */
export function onFormDesigned(listener: () => void): () => void {
  const hear = ({ key }: StorageEvent) => key === KEY && listener();
  window.addEventListener('storage', hear);
  return () => window.removeEventListener('storage', hear);
}
