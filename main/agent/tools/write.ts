import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { requiredText } from './arguments';
import { writeInside } from './files';

export function createWriteTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'Write',
    label: 'Write',
    description: 'Write UTF-8 text to a file inside the configured workspace.',
    parameters: {
      type: 'object',
      properties: {
        path: { type: 'string', description: 'Target file path inside the workspace' },
        content: { type: 'string', description: 'Complete file content' },
      },
      required: ['path', 'content'],
    },
    replacesFile: true,
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const content = requiredText(input.content, 'content');
      const path = await writeInside(context, requiredText(input.path, 'path'), content);
      return textResult(`Wrote ${content.length} characters to ${path}`, { path });
    },
  };
}
