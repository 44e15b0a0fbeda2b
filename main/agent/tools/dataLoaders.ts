/*
 * Brings tables and forms of the platform into the workspace as JSON files and tells the model
 * what they hold. Both tools tidy the agent's arguments, ask the server through the bridge and
 * hand the answer to `saveAndDescribe`. It looks for sources in the answer, writes each under the
 * write root and joins their descriptions into one text. An answer without sources reaches the
 * agent as text, or as an error.
 */
import { join } from 'node:path';
import { isRecord, type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { folderName } from '../workspace/folderNames';
import {
  formatFormBlock,
  formatTableBlock,
  type LoadedForm,
  type LoadedTable,
  normalizeFormParams,
  normalizeTableParams,
} from './dataBlocks';
import { formatJson } from './exactJson';
import { writeInside } from './files';
import type { ServerBridge } from './serverBridge';

const idList = (description: string) => ({ type: 'array', items: { type: 'string' }, description });
const limit = { type: 'integer', minimum: 1, description: 'Maximum number of rows per source' };
// The server passes on only what the parameters say.
const SAVED = 'Each is saved as a JSON list of records, whose path stands in the result, for scripts to read.';

/** Loads data tables of the platform into the workspace, where scripts can read them. */
export function createFetchTableDataTool(context: LocalExecutionContext, server: ServerBridge): LocalTool {
  return {
    name: 'fetch_table_data',
    label: 'fetch_table_data',
    description: 'Load platform data tables and save them as JSON records in the workspace for scripts.',
    parameters: {
      type: 'object',
      properties: {
        table_ids: idList(`Ids of the data tables. ${SAVED}`),
        limit,
        offset: { type: 'integer', minimum: 0, description: 'First row to load' },
      },
      required: ['table_ids'],
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const parameters = normalizeTableParams(input);
      // Checked before the server is asked. The form tool has no such check, since there the ids
      // may be left out.
      if (!parameters.table_ids.length) throw new Error('fetch_table_data: table_ids 必填');
      const answer = await server.executeProxyTool('fetch_table_data', parameters, signal);
      return saveAndDescribe(context, answer, 'table', formatTableBlock);
    },
  };
}

/** Loads form records of the platform into the workspace. */
export function createFetchFormDataTool(context: LocalExecutionContext, server: ServerBridge): LocalTool {
  return {
    name: 'fetch_form_data',
    label: 'fetch_form_data',
    description: 'Load platform form records and save them as JSON records in the workspace for scripts.',
    parameters: {
      type: 'object',
      properties: { form_ids: idList(`Ids of the forms; all usable ones when absent. ${SAVED}`), limit },
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const answer = await server.executeProxyTool('fetch_form_data', normalizeFormParams(input), signal);
      return saveAndDescribe(context, answer, 'form', formatFormBlock);
    },
  };
}

async function saveAndDescribe<Source extends LoadedTable | LoadedForm>(
  context: LocalExecutionContext,
  answer: unknown,
  kind: 'table' | 'form',
  describe: (source: Source, path: string) => string,
) {
  // Only the shape of a list of records is checked; the type of their members is taken on trust
  // from the server. That is why missing records are allowed for below.
  const sources = sourcesIn(answer, `${kind}s`) as Source[] | undefined;
  if (!sources) return textResult(readableAnswer(answer));
  const blocks: string[] = [];
  const paths: string[] = [];
  for (const source of sources) {
    const id = folderName(String('table_id' in source ? source.table_id : source.form_id));
    // The name is made of kind and id alone, so loading the same id again, say with another
    // offset, replaces the earlier rows and doesn't add to them.
    const target = join(context.write_root, `${kind}_${id}.json`);
    // `formatJson` writes bigints as bare digits, so long order numbers reach the scripts whole.
    // The description must name the path that comes back, which is the real one, and not `target`.
    const path = await writeInside(context, target, formatJson(source.records ?? []));
    paths.push(path);
    blocks.push(describe(source, path));
  }
  return textResult(blocks.join('\n\n') || '(无数据)', { pkl_paths: paths });
}

/** The server answers one source, a list of them, or a list under a name. */
function sourcesIn(answer: unknown, name: string): unknown[] | undefined {
  // An empty list counts as a list of sources and ends as the "no data" text with no paths. A list
  // with even one member that is no record is not taken as sources at all.
  if (Array.isArray(answer)) return answer.every(isRecord) ? answer : undefined;
  if (!isRecord(answer)) return undefined;
  if ('records' in answer) return [answer];
  // Goes one level deeper: for tables, {result: {tables: [...]}} leads first to the inner object
  // and then to its list. When neither member is there, undefined is no record and the search
  // ends.
  return sourcesIn(answer[name] ?? answer.result, name);
}

/** What else the server says about the data is for the agent to read. */
function readableAnswer(answer: unknown): string {
  // Reached only when no sources were found, so an error that comes along with records doesn't
  // stop them from being saved.
  if (isRecord(answer) && answer.error) throw new Error(String(answer.error));
  if (answer === undefined || answer === null) throw new Error('服务器没有返回可读的数据');
  return typeof answer === 'string' ? answer : formatJson(answer);
}
