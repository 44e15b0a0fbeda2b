/** Which fields of a settings form show, depending on the values of others. */
export interface Condition {
  field: string;
  /** "equals" when absent. An unknown operator always holds. */
  operator?: 'equals' | 'not_equals' | 'in' | 'not_in' | 'truthy' | (string & {});
  value?: unknown;
}

export interface Dependency {
  condition?: Condition;
  /** All of them must hold. */
  conditions?: Condition[];
  /** With `logicType` "or" any group will do; the conditions of a group must all hold. */
  conditionGroups?: (Condition | Condition[])[];
  logicType?: 'or' | 'and';
}

type Values = Record<string, unknown>;

export function evaluateDependency(dependency: Dependency | undefined, values: Values): boolean {
  if (!dependency) return true;
  const { condition, conditions, conditionGroups, logicType } = dependency;
  const holds = (one: Condition) => conditionHolds(one, values);
  const groupHolds = (group: Condition | Condition[]) => (Array.isArray(group) ? group.every(holds) : holds(group));
  if (conditionGroups && logicType === 'or') return conditionGroups.some(groupHolds);
  if (conditions) return conditions.every(holds);
  if (condition) return holds(condition);
  return conditionGroups?.every(groupHolds) ?? true;
}

function conditionHolds({ field, operator = 'equals', value }: Condition, values: Values): boolean {
  const current = values[field];
  switch (operator) {
    case 'equals':
      return current === value;
    case 'not_equals':
      return current !== value;
    case 'in':
      return Array.isArray(value) && value.includes(current);
    case 'not_in':
      return Array.isArray(value) && !value.includes(current);
    case 'truthy':
      return Boolean(current);
    default:
      return true;
  }
}

/** The fields that the dependencies read, each once. */
export function collectDependencyFields(dependencies: Record<string, Dependency | undefined>): string[] {
  const conditions = Object.values(dependencies).flatMap((dependency) => [
    ...(dependency?.condition ? [dependency.condition] : []),
    ...(dependency?.conditions ?? []),
    ...(dependency?.conditionGroups ?? []).flat(),
  ]);
  return [...new Set(conditions.map(({ field }) => field))];
}
