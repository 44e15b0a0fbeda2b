/**
 * Scripts that come with reports and HTML pages use the engines and libraries that they find on `window`. Whoever runs
 * such scripts has these loaded first; the other pages never pay for them:
 *
 *   await loadScriptGlobals();
 */
let load = async (): Promise<void> => {};

/** The entry hands down how they are loaded. */
export function setScriptGlobals(loader: () => Promise<void>): void {
  load = loader;
}

export const loadScriptGlobals = (): Promise<void> => load();
