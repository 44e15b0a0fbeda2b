import { missingExtraKinds } from '../../../platform/drawing';
import type { LMChart } from '../../core/LMChart';

/** Makes the drawing of a widget when the library has all kinds of series: one never learns what kinds come after it. */
export function startWithExtraKinds(widget: LMChart, start: () => void): void {
  const missing = missingExtraKinds();
  if (missing) {
    void missing.then(
      () => widget._destroyed || start(),
      (error) => widget._destroyed || widget.prepareFailed(error),
    );
  } else start();
}
