/*
 * Turns a page's console calls and uncaught exceptions into records of one shape. The protocol
 * counts lines from 0, the records from 1.
 */
import type { Protocol } from 'devtools-protocol';
import type { ConsoleMessage } from './types';

const LEVELS: Record<string, ConsoleMessage['level']> = {
  log: 'log',
  warning: 'warn',
  error: 'error',
  assert: 'error',
};

export function readConsoleCall({ type, args, stackTrace }: Protocol.Runtime.ConsoleAPICalledEvent): ConsoleMessage {
  // Numbers such as NaN come only as unserializable values, objects as descriptions, and undefined
  // as a bare type: `console.log(1, undefined)` gives "1 undefined".
  const text = args.map((value) => String(value.value ?? value.unserializableValue ?? value.description ?? value.type));
  const place = stackTrace?.callFrames[0];
  return {
    level: LEVELS[type] ?? 'info',
    text: text.join(' '),
    source: place?.url ?? '',
    line: (place?.lineNumber ?? 0) + 1,
  };
}

export function readException({ exceptionDetails }: Protocol.Runtime.ExceptionThrownEvent): ConsoleMessage {
  const { text, exception, url, stackTrace, lineNumber } = exceptionDetails;
  const source = url ?? stackTrace?.callFrames[0]?.url ?? '';
  return { level: 'error', text: exception?.description ?? text, source, line: lineNumber + 1 };
}
