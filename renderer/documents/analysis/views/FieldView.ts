/*
 * Shows a field inside the text of a document and keeps its value current. The node's attributes
 * are read into a token, the token is watched in the shared FieldValues, and each value that
 * arrives is turned into text, tooltip and status on one span. A view holds at most one watch,
 * which is replaced when the attributes change and ended on destroy.
 */
import type { Node } from 'prosemirror-model';
import type { NodeView } from 'prosemirror-view';
import { FieldType } from '../../../contracts/widget';
import { formatDate, readColumnDate } from '../../../kernel/dates';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { DOCUMENT_FIELD_AGGREGATES } from '../fields/aggregate';
import type { FieldValue, FieldValues } from '../fields/FieldValues';
import { formatDocumentFieldValue } from '../fields/format';
import { describeToken, type FieldToken, readToken } from '../fields/token';

/** What a token says of its value; nothing while there is none. */
export function shownText(value: FieldValue, { format, type, aggregate }: FieldToken): string | undefined {
  if (value.status === 'hidden') return displayText('无权限');
  if (value.status !== 'shown') return undefined;
  // The first and the last one of many dates are days, whatever hour they have.
  const date = type === FieldType.date && /min|max/.test(aggregate) ? readColumnDate(value.value)?.date : undefined;
  // A date is set only for the min or max of a date field: 2024-03-05 08:30 goes to the formatter
  // as 2024-03-05. Other values go there as they came.
  return formatDocumentFieldValue(date ? formatDate(date, 'yyyy-MM-dd') : value.value, format);
}

const labels = (): Record<string, string> =>
  Object.fromEntries(Object.entries(DOCUMENT_FIELD_AGGREGATES).map(([key, text]) => [key, displayText(text)]));

/** A field in the text, with the value that it has now. */
export class FieldView implements NodeView {
  readonly dom = h('span', 'yqt-document-field').el;
  /**
   * Does nothing until the first watch, so follow can call it without asking whether there is one.
   */
  private stop = () => {};

  constructor(
    private node: Node,
    private readonly values: FieldValues,
  ) {
    this.follow();
  }

  update(node: Node): boolean {
    if (node.type !== this.node.type) return false;
    const isSame = node.attrs.attributes === this.node.attrs.attributes;
    this.node = node;
    if (!isSame) this.follow();
    return true;
  }

  /** Shows the value of the field as it is now. */
  follow(): void {
    // The old watch ends first; otherwise a value of the former token could still overwrite the
    // span.
    this.stop();
    const token = readToken(this.node.attrs.attributes);
    this.dom.dataset.docField = token.field;
    this.stop = this.values.watch(token, (value) => this.show(token, value));
  }

  ignoreMutation = () => true;

  destroy(): void {
    this.stop();
  }

  private show(token: FieldToken, value: FieldValue): void {
    const about = describeToken(token, labels());
    const wrong =
      value.status === 'error' && displayText(value.reason === 'gone' ? '字段已不存在' : '数据没有加载出来');
    h(this.dom).attr({
      'data-doc-field-status': ['shown', 'hidden'].includes(value.status) ? null : value.status,
      title: wrong ? `${about}: ${wrong}` : about,
    });
    // Setting the text also removes a retry button left by an earlier error, so a new button has
    // to be appended after this. Without a value the token's name stands in.
    this.dom.textContent = shownText(value, token) ?? token.name;
    // A field that is gone gets its tooltip but no button; only other errors offer another try.
    if (value.status !== 'error' || value.reason === 'gone') return;
    const retry = h('button').attr('type', 'button').innerText(displayText('重试'));
    this.dom.append(retry.on('click.stop', () => this.values.retry()).el);
  }
}
