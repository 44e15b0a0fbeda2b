import { relative, sep } from 'node:path';
import { DEFAULT_RESULT_LIMIT } from '../../limits';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { resolveReadPath } from '../policy/paths';
import { boundedNumber, requiredText } from './arguments';
import { globToRegExp } from './globToRegExp';
import { walkFiles } from './walkFiles';

export const MAX_RESULTS = 2000;

export function createGlobTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'Glob',
    label: 'Glob',
    description: 'Find files in the workspace using a glob pattern.',
    parameters: {
      type: 'object',
      properties: {
        pattern: { type: 'string', description: 'Glob pattern such as **/*.xlsx' },
        path: { type: 'string', description: 'Directory inside the workspace; defaults to workspace root' },
        limit: { type: 'integer', minimum: 1, maximum: MAX_RESULTS, description: 'Maximum results' },
      },
      required: ['pattern'],
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const root = await resolveReadPath(context, String(input.path || '.'));
      const expression = globToRegExp(requiredText(input.pattern, 'pattern').replaceAll('\\', '/'));
      const found = await walkFiles(root, signal, (path) => expression.test(path));
      const limit = boundedNumber(input.limit, DEFAULT_RESULT_LIMIT, 1, MAX_RESULTS);
      const shown = found.slice(0, limit).map((file) => relative(root, file).split(sep).join('/'));
      return textResult(shown.join('\n') || '(no matches)', {
        count: found.length,
        truncated: found.length > shown.length,
      });
    },
  };
}
