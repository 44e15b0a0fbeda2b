import type { DatasheetColumn, Diagnostic, StepCode, VisualNode } from '../../../renderer/contracts/data';
import type { Select } from '../Database';
import { type Mask, unmarked } from '../rights';
import { quoted } from '../where';
import { list, sql } from './compose';
import { ROW, type StepContext, StepError, type StepField, type StepTable, stepRules } from './kinds';

export { StepError, type StepTable } from './kinds';

export interface CompiledSteps {
  select: Select;
  fields: DatasheetColumn[];
  /** The fields that are made of what the reader sees only masked. */
  masks: Map<string, Mask>;
  /** What each step that was read yields. */
  schemas: Record<string, DatasheetColumn[]>;
  diagnostics: Record<string, Diagnostic[]>;
}

const plain = ({ mask: _own, ...field }: StepField): DatasheetColumn => field;

/** Rows of a sheet, ready to be a step's input. */
export const numbered = (select: Select): Select => sql`select *, row_number() over () as ${ROW} from (${select})`;

/**
 * The steps as one query: each is a `with step_n as (select … from step_n-1)`. Steps that are switched off are skipped.
 * It ends before the first step that can't be read, and says why.
 */
export function compileSteps(
  source: StepTable,
  nodes: readonly VisualNode[],
  { isMarked = false, ...context }: Pick<StepContext, 'now' | 'sheet'> & { isMarked?: boolean },
): CompiledSteps {
  const parts: Select[] = [sql`step_0 as (${source.select})`];
  const schemas: CompiledSteps['schemas'] = {};
  const diagnostics: CompiledSteps['diagnostics'] = {};
  let { fields } = source;
  for (const { id, type, config, enabled } of nodes) {
    if (enabled === false) continue;
    try {
      if (!Object.hasOwn(stepRules, type)) throw new StepError('不支持的步骤');
      const rule = stepRules[type as StepCode];
      const next = rule(config, { ...context, fields, input: `step_${parts.length - 1}` });
      parts.push(sql`step_${String(parts.length)} as (${next.select})`);
      fields = next.fields;
      schemas[id] = fields.map(plain);
    } catch (error) {
      if (!(error instanceof StepError)) throw error;
      diagnostics[id] = [
        { level: 'error', code: 'step', message: error.message, fields: error.fields.filter(Boolean) },
      ];
      break;
    }
  }
  const columns = fields
    .map(({ o_name, mask }) =>
      mask && !isMarked ? `${unmarked(quoted(o_name))} as ${quoted(o_name)}` : quoted(o_name),
    )
    .join(', ');
  const select = sql`with ${list(parts)} select ${columns} from step_${String(parts.length - 1)} order by ${ROW}`;
  const masks = new Map(fields.flatMap(({ o_name, mask }) => (mask ? [[o_name, mask] as const] : [])));
  return { select, fields: fields.map(plain), masks, schemas, diagnostics };
}
