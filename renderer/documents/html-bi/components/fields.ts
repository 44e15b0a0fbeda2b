import { createFormatter, type Formatter } from '../../../charts/core/data/format/format';
import { FieldType } from '../../../contracts/widget';
import { periodIn } from '../../../kernel/periods';
import type { FieldRef, HtmlBiComponent } from '../types';

/** Ids stand in markup, selectors and requests. */
export const isComponentId = (id: string): boolean => /^[A-Za-z][A-Za-z0-9_-]{0,63}$/.test(id);

export const fieldOf = (field: string | FieldRef): string => (typeof field === 'string' ? field : field.field);

/** A field with all that a widget needs of it. */
export function normalizeField(field: string | FieldRef, defaultAggregate?: string): FieldRef {
  const own = typeof field === 'string' ? { field } : { ...field };
  const { name = own.field, uuid = own.field, usage = 'bindAxis' } = own;
  const aggregate = own.aggregate ?? defaultAggregate;
  const isDate = own.type === undefined && datePatternOf(own) !== undefined;
  return {
    ...own,
    name,
    uuid,
    usage,
    ...(isDate && { type: FieldType.date }),
    ...(aggregate !== undefined && { aggregate }),
  };
}

const datePatternOf = ({ format }: FieldRef) => format?.date || format?.dateFormat || undefined;

function patternOf({ query }: HtmlBiComponent, column: string): string | undefined {
  const field = query.dimensions.find((one) => typeof one !== 'string' && one.field === column) as FieldRef | undefined;
  return field && datePatternOf(field);
}

/** How the dates of a column are written, where the component's author has said so. Their values are those of whole periods. */
export function dateWriter(component: HtmlBiComponent, column: string): Formatter | undefined {
  const date = patternOf(component, column);
  return date ? createFormatter({ type: FieldType.date, format: { date } }) : undefined;
}

/** The period that stands for a date of a column: servers may give each of its days. */
export const periodWriter = (component: HtmlBiComponent, column: string) =>
  periodIn(patternOf(component, column) ?? '');
