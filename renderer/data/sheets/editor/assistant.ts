/** How the assistant's code gets into the editor, and out again. */

import type { PreviewAnswer } from '../../../contracts/data';
import type { TextKey } from '../../../locales/texts';
import type { CodeAssistant } from './sources/kind';

/** The code that the assistant, or an undo, last put there. */
export interface RecordedCode {
  target: string;
  code: string;
}

export interface AppliedUpdate {
  target: string;
  /** What the update wrote. */
  code: string;
  /** The source before it. */
  draft: object;
  answer?: PreviewAnswer;
  madeFor?: string;
}

/** The key of the warning that refuses an update; nothing when it may be applied. */
export function refusalOf(
  update: RecordedCode,
  assistant: CodeAssistant<object> | undefined,
  currentCode: string,
  recorded: RecordedCode | undefined,
): TextKey<'pages/sheetEditor'> | undefined {
  if (update.target !== assistant?.target) return 'assistant.otherEditor';
  // Whoever writes while the answer is under way keeps what he wrote.
  if (recorded?.target === update.target && recorded.code !== currentCode) return 'assistant.changed';
  return undefined;
}
