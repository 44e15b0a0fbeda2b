import { lastSaid } from '../core/reducer';
import { getMessageAnswerText } from '../core/timelineDisplay';
import { isFinishedTool } from '../core/toolRecords';
import type { Message, ToolRecord } from '../core/types';
import {
  type EditorUpdate,
  extractEditorUpdatesFromTool,
  extractLastCodeBlock,
  hasReportConfigPreview,
} from './editorUpdates';

interface Receiver {
  onCodeGenerated?(code: string): void;
  /** Its presence switches `onCodeGenerated` off. */
  onEditorUpdate?(update: EditorUpdate): void;
  onToolResult?(tool: ToolRecord): void;
}

interface PlacedTool {
  tool: ToolRecord;
  /** The same for a tool of a message, however often the message is drawn. */
  key: string;
}

const isPreview = (tool: ToolRecord) => tool.status === 'done' && isFinishedTool(tool) && hasReportConfigPreview(tool);

/** A helper's calls stand with its own step, and once more in the call by which it was asked. */
function withEachToolOnce(messages: readonly Message[]): Message[] {
  let steps = new Set<string>();
  return messages
    .toReversed() // a helper's step comes after the call
    .map((message) => {
      if (message.role === 'user') steps = new Set(); // each run may number its steps alike
      if (message.step_id) steps.add(message.step_id);
      const isThere = ({ sub_step_id }: ToolRecord) => Boolean(sub_step_id && steps.has(sub_step_id));
      const tools = message.tools?.map((tool) => (isThere(tool) ? { ...tool, sub_tools: undefined } : tool));
      return { ...message, tools };
    })
    .reverse();
}

function placedTools(message: Message): PlacedTool[] {
  return (message.tools ?? []).map((tool, position) => ({
    tool,
    key: [message.id, tool.call_id || tool.activity_id || tool.name, position].join('/'),
  }));
}

/** Hands over what a run has brought, each result once, and nothing that was there before. */
export class RunResults {
  #before = new Set<string>();
  #tools = new Set<string>();
  #updates = new Set<string>();

  begin(messages: readonly Message[]): void {
    const finished = withEachToolOnce(messages)
      .flatMap(placedTools)
      .filter(({ tool }) => isFinishedTool(tool));
    this.#before = new Set(finished.map(({ key }) => key));
    this.#tools = new Set(this.#before);
    this.#updates = new Set(finished.flatMap(({ tool, key }) => this.#updatesOf(tool, key)).map(([key]) => key));
  }

  deliver(messages: readonly Message[], codeLanguage: string | undefined, receiver: Receiver): void {
    if (!receiver.onEditorUpdate) this.#deliverCode(messages, codeLanguage, receiver);
    this.deliverTools(messages, receiver);
  }

  deliverTools(messages: readonly Message[], receiver: Receiver): void {
    for (const message of withEachToolOnce(messages)) {
      const placed = placedTools(message).filter(({ tool }) => isFinishedTool(tool));
      const lastPreview = placed.findLast(({ tool }) => isPreview(tool));
      for (const { tool, key } of placed) {
        for (const [updateKey, update] of this.#updatesOf(tool, key)) {
          if (this.#updates.has(updateKey)) continue;
          this.#updates.add(updateKey);
          receiver.onEditorUpdate?.(update);
        }
        // Of several previews only the last one still holds.
        if (this.#tools.has(key) || (isPreview(tool) && key !== lastPreview?.key)) continue;
        this.#tools.add(key);
        receiver.onToolResult?.(tool);
      }
    }
  }

  #updatesOf(tool: ToolRecord, key: string): [key: string, update: EditorUpdate][] {
    return extractEditorUpdatesFromTool(tool).map((update, position) => [`${key}/${position}`, update]);
  }

  #deliverCode(messages: readonly Message[], language: string | undefined, { onCodeGenerated }: Receiver): void {
    const hasNewPreview = messages
      .flatMap(placedTools)
      .some(({ tool, key }) => isPreview(tool) && !this.#before.has(key));
    const last = lastSaid(messages);
    if (hasNewPreview || !language || !last || last.role === 'user') return;
    const code = extractLastCodeBlock(last.content || getMessageAnswerText(last), language);
    if (code !== undefined) onCodeGenerated?.(code);
  }
}
