import { chartshow } from '../../../charts/core/base/chartshow';
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import { type BoundField, FieldType, type WarningRule } from '../../../contracts/widget';
import { textOfMarkup } from '../../../kernel/html/markup';
import { isGiven, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { logicsOf } from '../../../widgets/conditions/ConditionRow';
import { OperandStore } from '../../../widgets/conditions/operand';
import { kindsOf, needsOperand, operatorsOf } from '../../../widgets/conditions/operators';
import { stripAggregateName } from '../../records/fields';
import { relativeDates } from '../../runtime/controls/date/relativeDates';
import { choiceOf } from '../choices';
import { conditionName, findColumnItem } from '../conditions/params';
import type { SchemaItem } from '../contracts';
import { DRAWINGS } from '../marks/drawings';
import { t } from '../toolkit';
import { tableWarnSettings } from './tableWarn';

/** Rules in words, as plain text. */

const nameIn = <Value>(list: readonly { name: string; value: Value }[], wanted: Value): string =>
  list.find(({ value }) => value === wanted)?.name ?? '';

const operands = new OperandStore(true);

function operandText(condition: Condition): string {
  if (Number(condition.data_type) !== FieldType.date) return String(condition.value ?? '');
  const { isRelative, value } = operands.readDate(condition);
  const date = isRelative ? nameIn(relativeDates(), value) : value;
  return `${chartshow.t(isRelative ? 'dongtairiqi' : 'gudingriqi')} (${date})`;
}

function sentence(condition: Condition, fields: readonly BoundField[]): string {
  const { column = '', showName } = condition;
  const [type, code] = [Number(condition.data_type) as FieldType, Number(condition.type)];
  const field = findColumnItem(fields, column);
  const parts = [
    field ? conditionName(field) : showName || stripAggregateName(column),
    `(${nameIn(kindsOf(chartshow.t), type)})`,
    nameIn(operatorsOf(type, chartshow.t), code),
    needsOperand(type, code) ? operandText(condition) : '',
  ];
  return parts.filter(Boolean).join(' ');
}

const INDENT = '    ';

/** The conditions of a rule, one a line, with what joins them. */
export function conditionText(groups: readonly ConditionGroup[], fields: readonly BoundField[]): string {
  const connector = (logic = 1) => nameIn(logicsOf({ t: chartshow.t }), Number(logic));
  const lines = groups.flatMap(({ logic, params }, group) => [
    ...(group > 0 ? [connector(logic)] : []),
    ...params.map((condition, place) => {
      const join = place > 0 ? `${connector(params[place - 1]!.logic)} ` : '';
      return `${INDENT}${join}${sentence(condition, fields)}`;
    }),
  ]);
  return lines.join('\n').trim();
}

const named = (name: unknown, value: unknown): string => t('mingchengyuzhi', { name, value });

const LOOKS = [
  ['fontWeight', 'jiacu'],
  ['fontStyle', 'xieti'],
  ['textDecoration', 'xiahuaxian'],
] as const;

function fontText({ fontFamily, fontSize, color, ...font }: PlainRecord): string {
  const looks = LOOKS.filter(([key]) => isGiven(font[key]) && !['normal', 'none'].includes(String(font[key])));
  const parts = [
    [t('zitileixing'), fontFamily],
    [t('zitidaxiao'), fontSize],
    [t('yanse'), isRecord(color) ? '' : color],
    [t('zitiyangshi'), looks.map(([, key]) => t(key)).join(t('douhao'))],
  ];
  return parts.flatMap(([name, value]) => (isGiven(value) ? [named(name, value)] : [])).join(t('fenhao'));
}

function valueText(item: SchemaItem, value: unknown): string {
  if (item.key === 'textStyle') return fontText(recordOf(value));
  if (item.key === 'image') {
    const { name } = recordOf(value);
    return DRAWINGS.find(({ markup }) => markup === name)?.name ?? String(name ?? '');
  }
  return choiceOf(item, value)?.name ?? String(value ?? '');
}

/** What a rule does to a cell or a text, of each setting that is switched on. */
function tableWarnText(tableWarn: PlainRecord): string {
  const open = tableWarnSettings().filter(({ key = '' }) => recordOf(tableWarn[key]).isOpen);
  return open
    .map((item) => {
      const text = valueText(item, recordOf(tableWarn[item.key!]).value);
      return item.key === 'textStyle' ? text : named(item.title, text);
    })
    .join('; ');
}

/** What a rule does. */
export function effectText({
  type,
  label = '',
  color = '',
  tableWarn,
}: NonNullable<WarningRule['styleEffect']>): string {
  if (isRecord(tableWarn)) return tableWarnText(tableWarn);
  if (Number(type) === 1) return named(t('biaozhu'), textOfMarkup(label));
  return named(t('yanse'), color);
}
