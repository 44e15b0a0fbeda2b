import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { resolveWritePath, verifyWrittenPath } from '../policy/paths';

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
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const content = String(input.content ?? '');
      const path = await writeInside(context, String(input.path ?? ''), content);
      return textResult(`Wrote ${content.length} characters to ${path}`, { path });
    },
  };
}

/** Writes a file inside the write root, with its missing folders, and answers its real path. */
export async function writeInside(
  context: LocalExecutionContext,
  target: string,
  content: string | Uint8Array,
): Promise<string> {
  const path = resolveWritePath(context, target);
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, content);
  return verifyWrittenPath(path, context.write_root);
}
