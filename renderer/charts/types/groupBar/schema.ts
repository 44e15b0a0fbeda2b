/*
 * Builds the settings and the sample data of the grouped bars, both chosen by the stack mode.
 */
import type { Block } from '../../core/definition/Block';
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { legendBlock } from '../../core/definition/blocks/legend';
import type { JsonConfig } from '../../core/definition/ChartDefinition';
import { schemaOf } from '../../core/definition/cartesianSchema';
import { COSTS, groupSampleOf, SALES, sampleOf } from '../../core/definition/sample';
import type { StackMode } from './option';

const stackBlock = (): Block => ({
  title: 'duidie',
  key: 'chartStyle',
  children: [{ title: 'duidie', key: 'stack', widget: 'switch', default: true }],
});

/** Which measures stand on each other. */
const stacksBlock = (): Block => ({
  title: 'duidie',
  key: 'stackConfig',
  children: [{ title: 'duidie', key: 'statck', widget: 'stackGroups', noIndexs: true, default: [] }],
});

/**
 * A merged chart samples four measures and offers the stack editor. 'stack' and 'percent' get the
 * switch instead, and bars beside each other get neither.
 */
export const groupBarSchema = (mode: StackMode): JsonConfig =>
  schemaOf({
    dataConfig:
      mode === 'merge'
        ? sampleOf({ xiaoshoue: SALES, chengben: COSTS, mubiao: GOALS, lirun: PROFITS })
        : groupSampleOf(),
    blocks: [legendBlock()],
    extensions: [barStyleBlock(), ...(mode === 'merge' ? [stacksBlock()] : mode ? [stackBlock()] : [])],
  });

/**
 * Read when the schema is built, not while the module loads, so it may stand below the function
 * that uses it.
 */
const GOALS = [900, 900, 1000, 1000, 1200, 1200];
const PROFITS = SALES.map((value, position) => value - COSTS[position]!);
