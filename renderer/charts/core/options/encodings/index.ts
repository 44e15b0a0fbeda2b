import type { LMChart } from '../../LMChart';

/** Compiles the fields that an ad-hoc analysis binds to colour, size, label and tooltip into the option. */
export function applyVisualEncodings(_widget: LMChart): void {}
