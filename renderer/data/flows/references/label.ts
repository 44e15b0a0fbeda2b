import { pathKeys } from '../../../kernel/references/path';
import type { StepOutput } from '../form/types';

const MOST_CHARACTERS = 40;

/** The step that a path begins with. */
export function stepOf(path: string, earlier: readonly StepOutput[]): StepOutput | undefined {
  const [id] = pathKeys(path);
  return earlier.find((step) => String(step.id) === id);
}

export const stepLabel = ({ num, title }: StepOutput) => (num ? `${num}.${title}` : title);

/** "3.订单 · items[*].name" */
export function referenceLabel(path: string, step: StepOutput | undefined): string {
  if (!step) return path;
  const rest = path.slice(String(step.id).length).replace(/^\./, '');
  return rest ? `${stepLabel(step)} · ${rest}` : stepLabel(step);
}

/** Cut in the middle: both the step and the last name tell references apart. */
export function shortLabel(label: string): string {
  const characters = [...label];
  if (characters.length <= MOST_CHARACTERS) return label;
  const half = (MOST_CHARACTERS - 1) / 2;
  return `${characters.slice(0, Math.ceil(half)).join('')}…${characters.slice(-Math.floor(half)).join('')}`;
}
