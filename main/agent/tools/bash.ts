/*
 * Builds the tool with which an agent runs a shell command in its workspace. The command is read
 * strictly and the timeout leniently, then `runProcess` does the work; both output streams become
 * one text for the model, with exit code and signal beside it.
 */
import { resolve } from 'node:path';
import { type LocalExecutionContext, type LocalTool, textResult } from '../contracts';
import { boundedNumber, requiredText } from './arguments';
import { runProcess } from './runProcess';

const DEFAULT_SECONDS = 300;
const MAX_SECONDS = 3600;

export function createBashTool(context: LocalExecutionContext): LocalTool {
  return {
    name: 'Bash',
    label: 'Bash',
    description: 'Run a shell command with the configured workspace as the working directory.',
    parameters: {
      type: 'object',
      properties: {
        command: { type: 'string', description: 'Shell command to execute' },
        timeout: { type: 'integer', minimum: 1, maximum: MAX_SECONDS, description: 'Timeout in seconds' },
      },
      required: ['command'],
    },
    runsCode: true,
    async execute(_callId, input, signal) {
      // A missing or zero timeout becomes 300 seconds, 7200 is cut to 3600 and -5 is raised to 1,
      // before the step to milliseconds.
      const result = await runProcess({
        command: requiredText(input.command, 'command'),
        cwd: resolve(context.cwd),
        env: { ...process.env, PYTHONIOENCODING: 'utf-8', PYTHONUTF8: '1' },
        timeoutMs: boundedNumber(input.timeout, DEFAULT_SECONDS, 1, MAX_SECONDS) * 1000,
        signal,
      });
      const text = [result.stdout, result.stderr].filter(Boolean).join('\n');
      return textResult(text, { exitCode: result.exitCode, signal: result.signal });
    },
  };
}
