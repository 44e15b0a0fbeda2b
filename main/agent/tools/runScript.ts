import { statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { PREVIEW_ROW_LIMIT } from '../../limits';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { boundedNumber } from './numbers';
import { guessMime, listOutputFiles } from './outputFiles';
import { filterDebuggerNoise, validateImports, validateSandboxSafety } from './pythonGuards';
import { buildSubprocessEnv, runEmbeddedPython } from './pythonRuntime';
import { extractTabularPayload, tabularJsonForModel, tabularRecordCount, trimTabular } from './tabular';
import { writeInside } from './write';

const MAX_SECONDS = 300;

export function createRunScriptTool(context: LocalExecutionContext, pythonHomes: string[]): LocalTool {
  return {
    name: 'run_script',
    label: 'run_script',
    description:
      'Run a Python script in the workspace for analysis and plots. Files that it writes into the working folder become artifacts; a table printed as one JSON line is returned as data.',
    parameters: {
      type: 'object',
      properties: {
        script: { type: 'string', description: 'Python source text' },
        timeout: { type: 'integer', minimum: 1, maximum: MAX_SECONDS, description: 'Timeout in seconds' },
      },
      required: ['script'],
    },
    async execute(_callId, input, signal) {
      const script = String(input.script ?? '');
      if (!script.trim()) throw new Error('run_script: script 必填');
      const violation = validateSandboxSafety(script);
      if (violation) throw new Error(violation);
      const unknown = validateImports(script);
      if (unknown.length) throw new Error(`脚本只能使用允许的库，不支持: ${unknown.join(', ')}`);

      const startedAt = Date.now();
      const run = await runEmbeddedPython(script, {
        pythonHomes,
        cwd: context.write_root,
        env: buildSubprocessEnv(),
        timeoutMs: boundedNumber(input.timeout, MAX_SECONDS, 1, MAX_SECONDS) * 1000,
        signal,
      });
      const artifacts = writtenSince(context.write_root, startedAt);
      const table = extractTabularPayload(run.stdout);
      let output = run.stdout.trim();
      if (table) {
        const at = output.lastIndexOf(table.rawString);
        output = output.slice(0, at) + tabularJsonForModel(table.data) + output.slice(at + table.rawString.length);
        if (tabularRecordCount(table.data) > PREVIEW_ROW_LIMIT) artifacts.unshift(await keepTable(context, table.data));
      }
      const text = [output, filterDebuggerNoise(run.stderr)].filter(Boolean).join('\n');
      return textResult(text, { artifacts, tabular_rows: table && tabularRecordCount(table.data) });
    },
  };
}

/** The files that the run made or changed; file times are coarser than the clock on some disks. */
function writtenSince(root: string, startedAt: number) {
  const limit = startedAt - 2;
  return listOutputFiles(root)
    .filter(({ fullPath }) => (statSync(fullPath, { throwIfNoEntry: false })?.mtimeMs ?? 0) >= limit)
    .map(({ fullPath }) => ({ path: fullPath, filename: basename(fullPath), mime_type: guessMime(fullPath) }));
}

async function keepTable(context: LocalExecutionContext, data: unknown) {
  const filename = `tabular_data_${Date.now()}.json`;
  const path = await writeInside(context, join(context.write_root, filename), JSON.stringify(trimTabular(data)));
  return { path, filename, mime_type: guessMime(filename) };
}
