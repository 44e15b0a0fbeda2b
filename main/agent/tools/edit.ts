/*
 * Replaces exact pieces of text in a workspace file. The file is read once, the edits are applied
 * one after another in memory, and the result is written once at the end. An edit that fails
 * throws before the write, so the file never holds only some of the edits.
 */
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { resolveWritePath } from '../policy/paths';
import { requiredText } from './arguments';
import { decodeStrictly, readWhole, writeInside } from './files';

export function createEditTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'Edit',
    label: 'Edit',
    description: 'Apply one or more exact text replacements to a UTF-8 file in the workspace.',
    parameters: {
      type: 'object',
      properties: {
        path: { type: 'string', description: 'Target file path inside the workspace' },
        edits: {
          type: 'array',
          minItems: 1,
          items: {
            type: 'object',
            properties: {
              oldText: { type: 'string', description: 'Exact text to replace; must occur once' },
              newText: { type: 'string', description: 'Replacement text' },
            },
            required: ['oldText', 'newText'],
          },
        },
      },
      required: ['path', 'edits'],
    },
    async execute(_callId, input, signal) {
      signal?.throwIfAborted();
      const edits = Array.isArray(input.edits) ? input.edits : [];
      if (!edits.length) throw new Error('Edit needs at least one edit');
      const target = requiredText(input.path, 'path');
      // Strict decoding also keeps a byte order mark in the text, so it is written back with the
      // rest.
      let text = decodeStrictly(await readWhole(await resolveWritePath(context, target)));
      // Settled once from the file as it was read, so that earlier edits can't change how later
      // ones are treated.
      const withLineEnds = lineEndsOf(text);
      // Each edit searches the result of those before it, so it must match the text as they left
      // it.
      for (const edit of edits) text = applyEdit(text, edit ?? {}, withLineEnds);
      const path = await writeInside(context, target, text);
      return textResult(`Applied ${edits.length} edit(s) to ${path}`, { path });
    },
  };
}

/** `Read` shows a line feed at the end of every line, and so do the edits of an agent that has read the file. */
function lineEndsOf(file: string): (text: string) => string {
  // Only a file in which every line feed follows a carriage return is converted. In a mixed one
  // the edits must match as they stand.
  const isWindowsFile = file.includes('\r\n') && !/(?<!\r)\n/.test(file);
  return (text) => (isWindowsFile ? text.replace(/\r?\n/g, '\r\n') : text);
}

function applyEdit(text: string, edit: Record<string, unknown>, withLineEnds: (text: string) => string): string {
  const oldText = withLineEnds(requiredText(edit.oldText ?? edit.old_text ?? '', 'Edit oldText'));
  // A missing new text counts as empty and so deletes the old one.
  const newText = withLineEnds(requiredText(edit.newText ?? edit.new_text ?? '', 'Edit newText'));
  if (!oldText) throw new Error('Edit oldText must not be empty');
  const at = text.indexOf(oldText);
  if (at < 0) throw new Error('Edit oldText was not found');
  const behind = at + oldText.length;
  if (text.indexOf(oldText, behind) >= 0) throw new Error('Edit oldText appears more than once');
  // Joined from slices because `String.replace` would read signs such as `$&` in the new text as
  // patterns.
  return text.slice(0, at) + newText + text.slice(behind);
}
