import { DEFAULT_RESULT_LIMIT } from '../../limits';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { resolveReadPath } from '../policy/paths';
import { boundedNumber } from './arguments';
import { readFolder } from './files';
import { MAX_RESULTS } from './glob';
import { byName } from './walkFiles';

export function createLsTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'Ls',
    label: 'Ls',
    description: 'List files and directories inside the configured workspace.',
    parameters: {
      type: 'object',
      properties: {
        path: { type: 'string', description: 'Directory inside the workspace' },
        limit: { type: 'integer', minimum: 1, maximum: MAX_RESULTS, description: 'Maximum entries' },
      },
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const entries = await readFolder(await resolveReadPath(context, String(input.path || '.')));
      entries.sort((one, other) => byName(one.name, other.name));
      const shown = entries.slice(0, boundedNumber(input.limit, DEFAULT_RESULT_LIMIT, 1, MAX_RESULTS));
      const lines = shown.map((entry) => entry.name + (entry.isDirectory() ? '/' : ''));
      return textResult(lines.join('\n') || '(empty)', {
        count: entries.length,
        truncated: entries.length > shown.length,
      });
    },
  };
}
