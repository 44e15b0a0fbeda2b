import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { addAnimation } from '../../../../charts/core/base/filterControls';
import { setStateAnimation } from '../../../../charts/core/base/stateAnimation';
import type { FilterEffect } from '../../../../contracts/dashboard';
import { isRecord } from '../../../../kernel/records';
import type { ElementWrapper } from '../../../../widgets/base/h';

function isBlank(value: unknown): boolean {
  if (isRecord(value)) return Object.keys(value).length === 0;
  return value === undefined || value === null || value === '' || (Array.isArray(value) && value.length === 0);
}

const hasBlank = (value: unknown): boolean => (Array.isArray(value) ? value.some(isBlank) : isBlank(value));

/** Whether a control that must hold a value lacks one. */
export const isMissing = (value: unknown, { required }: FilterEffect): boolean =>
  Boolean(required) && (isBlank(value) || hasBlank(value));

/** Whether a value must not be published. To choose nothing of a list is a choice too. */
export const isRejected = (value: unknown, { required, filterEmpty = 'stop' }: FilterEffect): boolean =>
  Boolean(required) && filterEmpty === 'stop' && hasBlank(value);

/** Shakes the box of a control for a moment. */
export function shake(box: ElementWrapper): void {
  addAnimation(box);
  setStateAnimation(box, 'remove', [`${cssPrefix}-chart_active`, `${cssPrefix}-shake-animation`]);
}
