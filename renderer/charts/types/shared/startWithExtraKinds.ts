import { missingExtraKinds } from '../../../platform/drawing';

/** Makes the drawing of a widget when the library has all kinds of series: one never learns what kinds come after it. */
export function startWithExtraKinds(widget: { readonly _destroyed: boolean }, start: () => void): void {
  const missing = missingExtraKinds();
  if (missing) void missing.then(() => widget._destroyed || start()).catch(() => {});
  else start();
}
