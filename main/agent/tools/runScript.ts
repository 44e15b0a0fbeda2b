import { basename, join, relative } from 'node:path';
import { PREVIEW_ROW_LIMIT } from '../../limits';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { boundedNumber } from './arguments';
import { formatJson } from './exactJson';
import { writeInside } from './files';
import { guessMime, listOutputFiles } from './outputFiles';
import { filterDebuggerNoise, validateImports, validateSandboxSafety } from './pythonGuards';
import { buildSubprocessEnv, runEmbeddedPython } from './pythonRuntime';
import { extractTabularPayload, tabularJsonForModel, tabularRecordCount, trimTabular } from './tabular';

const MAX_SECONDS = 300;
/** File times are coarser than the clock on some disks. */
const CLOCK_TOLERANCE_MS = 2;

export function createRunScriptTool(context: LocalExecutionContext, pythonHomes: string[]): LocalTool {
  return {
    name: 'run_script',
    label: 'run_script',
    description: 'Run a Python script in the workspace for analysis and plots.',
    parameters: {
      type: 'object',
      properties: {
        // The server passes on only what the parameters say.
        script: {
          type: 'string',
          description:
            'Python source text. Files that it writes into its working folder become artifacts; a table printed as one line of JSON records is returned as data. The working folder is the workspace; in a run of an automation task it is the output folder of the run, and the files of the task are in "../..".',
        },
        timeout: { type: 'integer', minimum: 1, maximum: MAX_SECONDS, description: 'Timeout in seconds' },
      },
      required: ['script'],
    },
    runsCode: true,
    async execute(_callId, input, signal) {
      const script = String(input.script ?? '');
      if (!script.trim()) throw new Error('run_script: script 必填');
      const violation = validateSandboxSafety(script);
      if (violation) throw new Error(violation);
      const unknown = validateImports(script);
      if (unknown.length) throw new Error(`脚本只能使用允许的库，不支持: ${unknown.join(', ')}`);

      const startedAt = Date.now() - CLOCK_TOLERANCE_MS;
      const run = await runEmbeddedPython(script, {
        pythonHomes,
        cwd: context.write_root,
        env: buildSubprocessEnv(),
        timeoutMs: boundedNumber(input.timeout, MAX_SECONDS, 1, MAX_SECONDS) * 1000,
        signal,
      }).catch((error: Error) => {
        throw signal?.aborted ? error : new Error(advice(error.message, context) + error.message);
      });
      const artifacts = (await listOutputFiles(context.write_root, startedAt)).map(describeFile);
      const table = extractTabularPayload(run.stdout);
      let output = run.stdout.trimEnd();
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

/** What an agent can do about a failure that Python describes only as it looks from inside. */
function advice(failure: string, { cwd, write_root }: LocalExecutionContext): string {
  const [, module, dependency] = /No module named '(\w+)|Missing optional dependency '(\w+)/.exec(failure) ?? [];
  const library = module ?? dependency;
  if (library) return `这台设备的 Python 没有安装 ${library}：请改用标准库，或请用户先安装它。\n`;
  if (cwd === write_root || !failure.includes('FileNotFoundError')) return '';
  return `脚本在本次运行的输出目录中执行，任务的文件位于 ${relative(write_root, cwd)}\n`;
}

async function keepTable(context: LocalExecutionContext, data: unknown) {
  const target = join(context.write_root, `tabular_data_${Date.now()}.json`);
  return describeFile(await writeInside(context, target, formatJson(trimTabular(data))));
}

const describeFile = (path: string) => ({ path, filename: basename(path), mime_type: guessMime(path) });
