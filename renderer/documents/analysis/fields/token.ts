import type { DatasheetColumn } from '../../../contracts/data';
import type { AdHocDataSet } from '../../../contracts/workspace';
import { keyOf, nameOf } from '../../../dashboard/adhoc/query/fields';
import { DOCUMENT_FIELD_AGGREGATES, getDocumentFieldAggregate } from './aggregate';
import { type DocumentFieldFormat, getDocumentFieldFormat } from './format';

/*
 * A field in the text: a span that names it, with what its author wants to see of it. Its value is never stored.
 */

export type TokenAttributes = Readonly<Record<string, string>>;

export interface FieldToken {
  field: string;
  /** Empty in older documents. */
  dataSetId: string;
  name: string;
  /** 1 date, 2 number, 3 text. */
  type: number;
  aggregate: string;
  format: DocumentFieldFormat;
}

/** The type of a field by its record, which may hold a code or a word. */
export function getFieldDataType(field: { data_type?: unknown; dataType?: unknown; type?: unknown }): number {
  const given = field.data_type ?? field.dataType ?? field.type ?? '';
  const code = Number(given);
  if (Number.isFinite(code)) return code;
  const word = String(given).toLowerCase();
  if (/date|time/.test(word)) return 1;
  return /number|int|float|decimal|double|measure|numeric/.test(word) ? 2 : 3;
}

export function readToken(attributes: TokenAttributes): FieldToken {
  const field = attributes['data-doc-field'] ?? '';
  const type = getFieldDataType({ type: attributes['data-doc-field-type'] });
  return {
    field,
    dataSetId: attributes['data-doc-dataset'] ?? '',
    name: attributes['data-doc-field-name'] || field,
    type,
    aggregate: attributes['data-doc-field-aggregate'] || getDocumentFieldAggregate(type),
    format: getDocumentFieldFormat(attributes),
  };
}

/** What is said of the value to whoever points at it. */
export const describeToken = ({ name, aggregate, format }: FieldToken, labels: Record<string, string>): string =>
  `${format.newName || name}（${labels[aggregate] ?? aggregate}）`;

/** The attributes in the form in which documents keep them. */
export function storedAttributes(attributes: TokenAttributes): Record<string, string> {
  const token = readToken(attributes);
  return {
    ...attributes,
    'data-doc-field-aggregate': token.aggregate,
    title: describeToken(token, DOCUMENT_FIELD_AGGREGATES),
  };
}

/** A field as it comes into a document. */
export function newTokenAttributes(
  column: Partial<DatasheetColumn>,
  dataSet: Pick<AdHocDataSet, 'id'>,
): TokenAttributes {
  const type = getFieldDataType(column);
  return {
    contenteditable: 'false',
    'data-doc-field': keyOf(column),
    'data-doc-dataset': String(dataSet.id),
    'data-doc-field-name': nameOf(column),
    'data-doc-field-type': String(type),
    'data-doc-field-aggregate': getDocumentFieldAggregate(type),
  };
}
