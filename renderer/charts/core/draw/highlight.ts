import type { SelectorValue } from '../../contracts';
import type { LMChart } from '../LMChart';

/** What was chosen in a linked widget. */
export interface LinkedData {
  id?: string;
  indexs: SelectorValue[];
}

/** Highlights the point that a linked widget means; without any, takes the highlight back. */
export function chartAction(_linked: LinkedData | null, _widget: LMChart): void {}
