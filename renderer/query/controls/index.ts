import type { ControlKind } from '../records';
import { createCheckboxes, createRadios } from './choices';
import type { CreateControl } from './control';
import { createDate, createDateRange } from './dates';
import { createMultiSelect, createSelect } from './select';
import { createInput, createTextRange } from './texts';

export type { Control } from './control';

/** By the kind of a parameter. */
export const controls: Readonly<Record<ControlKind, CreateControl>> = {
  1: createSelect,
  2: createMultiSelect,
  3: createRadios,
  4: createCheckboxes,
  7: createTextRange,
  8: createDate,
  9: createDateRange,
  10: createInput,
  11: createTextRange,
};
