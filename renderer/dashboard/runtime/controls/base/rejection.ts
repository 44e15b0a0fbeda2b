import { cssPrefix } from '../../../../charts/core/base/cssPrefix';
import { addAnimation } from '../../../../charts/core/base/filterControls';
import type { FilterEffect } from '../../../../contracts/dashboard';
import { isRecord } from '../../../../kernel/records';
import type { ElementWrapper } from '../../../../widgets/base/h';

/** How long a control shows that it refuses a value, in milliseconds. */
const REJECTION_TIME = 200;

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

/** Shakes the box of a control. Returns the function that ends it at once. */
export function shake(box: ElementWrapper): () => void {
  addAnimation(box);
  const end = () => box.removeClass(`${cssPrefix}-chart_active ${cssPrefix}-shake-animation`);
  const timer = setTimeout(end, REJECTION_TIME);
  return () => {
    clearTimeout(timer);
    end();
  };
}
