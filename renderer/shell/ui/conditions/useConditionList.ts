/*
 * Holds the groups being edited, supplies the functions that edit them and gives the host a handle
 * to read them. Each edit builds a new list, which `change` puts both into the state, for drawing,
 * and into a ref. The handle reads the ref, so it answers correctly straight after an edit.
 */
import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import type { ConditionParam, RuleGroup } from '../../../contracts/grants';
import { groupsOf } from '../../../kernel/rowRules';
import { createFilterDescribe } from './describe';
import { type ConditionColumn, isComplete, newCondition } from './rule';
import { useDictionary } from './useDictionary';

/** What a builder offers to the page around it. */
export interface ConditionBuilderHandle<Data> {
  getData(): Data;
  /** The conditions in words. */
  getFilterDescribe(): string;
  /** Whether every condition is complete; marks those that are not. */
  validate(): boolean;
}

interface ListOptions<Data> {
  columns: readonly ConditionColumn[];
  currentGroup: unknown;
  withKinds: boolean;
  /**
   * Gives the groups the form that the host receives, such as a rule.
   */
  dataOf(groups: RuleGroup[]): Data;
  ref?: Ref<ConditionBuilderHandle<Data>>;
}

/** The conditions that a builder edits, and how they change. */
export function useConditionList<Data>({ columns, currentGroup, withKinds, dataOf, ref }: ListOptions<Data>) {
  // `currentGroup` is read at the first render only; later values have no effect.
  const [groups, setGroups] = useState(() => groupsOf(currentGroup));
  // Once set it stays, so conditions added after a `validate()` are marked at once.
  const [isMarked, setMarked] = useState(false);
  const latest = useRef(groups); // a host may ask before the page is drawn again
  const change = (next: RuleGroup[]) => {
    latest.current = next;
    setGroups(next);
  };

  const dictionary = useDictionary(withKinds);
  const names = Object.fromEntries(columns.map(({ o_name, name }) => [o_name, name]));
  const getFilterDescribe = () => createFilterDescribe(latest.current, names, dictionary);
  const getData = () => dataOf(latest.current);
  // Without a dependency list the handle is renewed at each render and describes with the current
  // names and language.
  useImperativeHandle(ref, () => ({
    getData,
    getFilterDescribe,
    validate() {
      setMarked(true);
      // An empty list passes.
      return latest.current.every(({ params }) => params.every(isComplete));
    },
  }));

  const inGroup = (place: number, edit: (params: ConditionParam[]) => ConditionParam[]) => {
    const params = edit(groups[place]?.params ?? []);
    // A group left without conditions is removed: deleting the only condition of the first of two
    // groups leaves just the second.
    change(params.length > 0 ? groups.with(place, { ...groups[place], params }) : groups.toSpliced(place, 1));
  };
  // Without columns the condition names none and stays incomplete.
  const created = () => newCondition(columns[0], withKinds);
  return {
    groups,
    isMarked,
    getData,
    getFilterDescribe,
    clear: () => change([]),
    addGroup: () => change([...groups, { logic: 1, params: [created()] }]),
    setConnector: (place: number, logic: 1 | 2) => change(groups.with(place, { ...groups[place]!, logic })),
    // With `after` 0, [A, B] becomes [A, new, B].
    addCondition: (group: number, after: number) =>
      inGroup(group, (params) => params.toSpliced(after + 1, 0, created())),
    changeCondition: (group: number, place: number, condition: ConditionParam) =>
      inGroup(group, (params) => params.with(place, condition)),
    /** The last condition takes its group with it. */
    deleteCondition: (group: number, place: number) => inGroup(group, (params) => params.toSpliced(place, 1)),
  };
}
