import type { ConditionGroup } from '../../contracts/condition';
import type { Expansion, GroupFilter, TemplateGroup } from '../../contracts/reportTemplate';
import type { Rect } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import type { JoinModel } from './read/model';

/** A bound cell of the template. */
export interface FieldRef {
  source: string;
  field: string;
  row: number;
  col: number;
  expansion?: Expansion;
  sort?: 'asc' | 'desc';
  merge?: boolean;
  aggregate?: string;
  /** The cell spans others. */
  hasSpan?: boolean;
}

/** A part of the template that data fill, and how it is laid out. */
export interface RegionPlan {
  range: Rect | null;
  label?: string;
  layout: 'expand' | 'blockRepeat' | 'groupRepeat' | 'columns';
  /** Its main data source; empty when nothing in it is bound. */
  sourceId: string;
  noAggregate: boolean;
  dimensions: FieldRef[];
  measures: FieldRef[];
  details: FieldRef[];
  /** What its rows are sorted by, where that is not its own dimensions. */
  order?: FieldRef[];
  formulaCells: { row: number; col: number; formula: string; expansion?: Expansion }[];
  join?: JoinModel;
  sort?: TemplateGroup['sort'];
  filter?: GroupFilter;
  /** The reader's own filters, one for each column. A row must pass all of them. */
  headerFilter?: ConditionGroup[][];
  repeatKey?: string;
  repeatValue?: string;
  tree?: Json;
  columns?: Json;
  children?: RegionPlan[];
  isImplicitList?: boolean;
}
