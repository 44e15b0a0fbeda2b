import {
  sanitizeTitleRichText,
  TITLE_FIELD,
  TITLE_FIELD_ID,
  TITLE_FIELD_SOURCE,
} from '../../../charts/core/frame/titleRichText';
import type { ContainerSettings } from '../../../contracts/widget';
import { readMarkup } from '../../../kernel/html/markup';

/** A piece of a title that names what was chosen in a field of another widget. */
export interface TitleField {
  field: string;
  /** Empty: the field has none. */
  fieldId: string;
  sourceChartId: string;
  /** Shown while nothing is chosen. */
  label: string;
}

/** Such a piece; nothing for one that names no field or no widget. */
export function titleFieldElement({ field, fieldId, sourceChartId, label }: Partial<TitleField>) {
  if (!field || !sourceChartId) return undefined;
  const element = document.createElement('span');
  element.setAttribute(TITLE_FIELD, field);
  element.setAttribute(TITLE_FIELD_SOURCE, sourceChartId);
  if (fieldId) element.setAttribute(TITLE_FIELD_ID, fieldId);
  element.textContent = label || field;
  return element;
}

export const readTitleField = (element: Element): TitleField => ({
  field: element.getAttribute(TITLE_FIELD) ?? '',
  fieldId: element.getAttribute(TITLE_FIELD_ID) ?? '',
  sourceChartId: element.getAttribute(TITLE_FIELD_SOURCE) ?? '',
  label: element.textContent ?? '',
});

/** Those of a markup, in its order. */
export function listTitleFields(markup: unknown): TitleField[] {
  if (typeof markup !== 'string' || !markup.includes(TITLE_FIELD)) return [];
  return readMarkup(sanitizeTitleRichText(markup), (content) =>
    [...content.querySelectorAll(`[${TITLE_FIELD}]`)]
      .map(readTitleField)
      .filter(({ field, sourceChartId }) => field && sourceChartId),
  );
}

const known = new WeakMap<object, TitleField[]>();

/** Those of a title, read once for each record. */
export function titleFields(title: ContainerSettings['title']): readonly TitleField[] {
  if (!title?.richText) return [];
  const fields = known.get(title) ?? listTitleFields(title.richText);
  known.set(title, fields);
  return fields;
}
