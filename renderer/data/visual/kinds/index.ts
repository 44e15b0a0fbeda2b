/*
 * Gathers the step kinds in one ordered list and finds a kind by its code. Each kind brings its
 * form, defaults and check with it, so a new one has to be entered here to be found, at the place
 * where it should appear.
 */
import { addColumns } from './addColumns';
import { aggregateColumn } from './aggregateColumn';
import { assignColumn } from './assignColumn';
import { conditionLabel } from './conditionLabel';
import { deduplicate } from './deduplicate';
import { extractTime } from './extractTime';
import { fieldSettings } from './fieldSettings';
import { filter } from './filter';
import { formulaColumn } from './formulaColumn';
import { groupBy } from './groupBy';
import type { StepKind } from './kind';
import { leftJoin } from './leftJoin';
import { pivot } from './pivot';
import { sort } from './sort';
import { split } from './split';
import { timeDiff } from './timeDiff';
import { union } from './union';
import { unpivot } from './unpivot';

/** In the order of the menus. */
export const stepKinds: readonly StepKind[] = [
  ...[formulaColumn, aggregateColumn, assignColumn, conditionLabel],
  ...[addColumns, leftJoin, union],
  ...[groupBy, filter, sort, fieldSettings],
  ...[timeDiff, extractTime, pivot, unpivot, split, deduplicate],
];

/**
 * An unknown code gives undefined, which the caller has to handle. The first match wins, so codes
 * must be unique.
 */
export const stepKind = (code: string): StepKind | undefined => stepKinds.find((kind) => kind.code === code);
