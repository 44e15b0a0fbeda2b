import type { ConditionParam, RuleGroup } from '../../../contracts/grants';
import { ownValue } from '../../../kernel/records';
import { needsOperand } from '../../../widgets/conditions/operators';

/** The words of a description, in the reader's language. */
export interface Dictionary {
  /** "(字段：{{name}})" */
  field(name: string): string;
  connector(code: number): string;
  operator(condition: ConditionParam): string;
  /** Absent where conditions have no kinds of values. */
  kind?(code: number): string;
}

/** A rule in words. `names` has the columns' names by key. */
export function createFilterDescribe(
  groups: readonly RuleGroup[],
  names: Record<string, string>,
  { field, connector, operator, kind }: Dictionary,
): string {
  const describe = (condition: ConditionParam) => {
    const { column, cname, data_type, type, value, value_type } = condition;
    const text = `${field(cname || ownValue(names, column) || column)} ${operator(condition)}`;
    if (!needsOperand(data_type, type)) return text;
    return `${text} ${kind ? `[${kind(value_type ?? 1)}]` : ''}${value ?? ''}`; // a list is joined by commas
  };
  return groups
    .map(({ logic = 1, params }, place) => {
      const conditions = params.map((condition, position) => {
        const isLast = position === params.length - 1;
        return describe(condition) + (isLast ? '' : ` ${connector(condition.logic ?? 1)} `);
      });
      return `${place > 0 ? ` \n ${connector(logic)} ` : ''}(${conditions.join('')})`;
    })
    .join('');
}
