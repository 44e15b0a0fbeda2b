import type { EncodedField } from '../../../../contracts/widget';
import { decodeHtml } from '../../../../kernel/html/cleanHtml';
import type { BoundField } from '../../../contracts';
import { chartshow } from '../../base/chartshow';
import { escapeHtml } from '../../base/html';
import { createFormatter } from '../../data/format/format';
import { displayNameOf, identifiersOf, isMeasure, type Row, valueIn } from './fields';
import type { SeveralValues } from './rows';

/** A field's name in braces, with or without a dollar sign in front. */
const PLACEHOLDER = /\$?\{([^}]*)\}/g;

/** So many values are named, of more their number is told. */
const MOST_NAMED = 3;

/** A value as its field is shown. */
export function shownValue(field: EncodedField, value: unknown): unknown {
  const format = createFormatter({ ...(isMeasure(field) && { type: 2 }), ...field } as BoundField);
  const show = (one: unknown) => format?.(one) ?? one ?? '';
  if (typeof value !== 'function') return show(value);
  const texts = (value as SeveralValues)(field, (one) => String(show(one)));
  return texts.length > MOST_NAMED
    ? chartshow.t('jigezhi', { count: texts.length })
    : texts.join(chartshow.t('dunhao'));
}

/** The text of a mark, by the author's template or as a list of its fields. */
export function formatTemplate(
  template: string,
  row: Row,
  fields: readonly EncodedField[],
  forMarkup: boolean,
): string {
  const plain = (value: unknown) => (forMarkup ? escapeHtml(value) : String(value ?? ''));
  const shown = (field: EncodedField) => plain(shownValue(field, valueIn(row, field)));
  if (!template) {
    return fields.map((field) => `${plain(displayNameOf(field))}: ${shown(field)}`).join(forMarkup ? '<br/>' : ' ');
  }
  return template.replace(PLACEHOLDER, (whole, content: string) => {
    const name = (forMarkup ? decodeHtml(content) : content).trim();
    const field = fields.find((one) => identifiersOf(one).includes(name));
    return field ? shown(field) : whole;
  });
}
