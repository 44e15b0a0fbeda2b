export type { Condition as FilterCondition, ConditionGroup as FilterConditionGroup } from '../contracts/condition';
export type * from '../contracts/widget';
