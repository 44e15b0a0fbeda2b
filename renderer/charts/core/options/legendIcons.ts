import type { LMChart } from '../LMChart';

/** Puts the icons of the legend on the side of their texts that the author chose. */
export function placeLegendIcons(_widget: LMChart): void {}
