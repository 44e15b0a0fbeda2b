import { existsSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type ProcessResult, runProcess } from './runProcess';

const PROGRAM = process.platform === 'win32' ? 'python.exe' : join('bin', 'python3');
const DEBUGGER_VARIABLES = /^(?:PYTHONBREAKPOINT$|PYDEVD|DEBUGPY|PYCHARM|VSCODE)/i;
const ERROR_TAIL = 2000;

export interface PythonRun {
  exitCode: 0;
  stdout: string;
  stderr: string;
  /** The value of the last output line, when that is JSON. */
  json: unknown;
}

export interface PythonOptions {
  /** Folders that may hold the "python" folder, in the order in which they are tried. */
  pythonHomes: string[];
  /** Written to the script's standard input as JSON. */
  payload?: unknown;
  cwd?: string;
  env?: NodeJS.ProcessEnv;
  timeoutMs: number;
  signal?: AbortSignal;
}

export function getEmbeddedPythonExe(pythonHomes: string[]): string {
  const candidates = pythonHomes.map((home) => join(home, 'python', PROGRAM));
  const found = candidates.find((candidate) => existsSync(candidate));
  if (found) return found;
  throw new Error(`[PythonRuntime] embedded python.exe not found; tried: ${candidates.join(', ')}`);
}

function pythonEnvironment(): NodeJS.ProcessEnv {
  const kept = Object.entries(process.env).filter(([name]) => !DEBUGGER_VARIABLES.test(name));
  return { ...Object.fromEntries(kept), PYTHONUTF8: '1', PYTHONIOENCODING: 'utf-8', PYTHONBREAKPOINT: '0' };
}

/**
 * The environment of a tool's script: its plots are files, not windows, and a "json.py" among the user's files does not
 * stand in for the library of that name.
 */
export function buildSubprocessEnv(): NodeJS.ProcessEnv {
  return { ...pythonEnvironment(), MPLBACKEND: 'Agg', PYTHONSAFEPATH: '1' };
}

export async function runEmbeddedPython(script: string, options: PythonOptions): Promise<PythonRun> {
  const command = getEmbeddedPythonExe(options.pythonHomes);
  const { text, dispose } = await scriptArgument(script);
  let result: ProcessResult;
  try {
    result = await runProcess({
      command,
      args: ['-c', text, '-'],
      cwd: options.cwd,
      env: options.env ?? pythonEnvironment(),
      timeoutMs: options.timeoutMs,
      signal: options.signal,
      input: options.payload === undefined ? '' : JSON.stringify(options.payload),
    });
  } catch (error) {
    if (options.signal?.aborted) throw error;
    throw new Error(`[PythonRuntime] spawn python.exe failed: ${(error as Error).message}`);
  } finally {
    await dispose();
  }
  const { stdout, stderr, timedOut } = result;
  if (timedOut) throw new Error(`[PythonRuntime] the script did not end within ${options.timeoutMs / 1000} s`);
  const exitCode = result.exitCode ?? -1;
  if (exitCode !== 0) {
    throw new Error(`[PythonRuntime] python.exe exit=${exitCode}\nstderr: ${stderr.slice(-ERROR_TAIL)}`);
  }
  return { exitCode, stdout, stderr, json: lastLineJson(stdout) };
}

/**
 * The script waits in a private file, from which a short one runs it, as every user of the machine can read what a
 * process was started with. Its arguments and names stay the same.
 */
async function scriptArgument(script: string): Promise<{ text: string; dispose: () => Promise<void> }> {
  const folder = await mkdtemp(join(tmpdir(), 'movara-script-'));
  const file = join(folder, 'script.py');
  await writeFile(file, script, { mode: 0o600 });
  return {
    text: `exec(compile(open(${JSON.stringify(file)}, encoding="utf-8").read(), "<string>", "exec"))`,
    dispose: () => rm(folder, { recursive: true, force: true }),
  };
}

function lastLineJson(output: string): unknown {
  const last = output
    .split(/\r?\n/)
    .findLast((line) => line.trim())
    ?.trim();
  if (!last || !/^[{[]/.test(last)) return null;
  try {
    return JSON.parse(last);
  } catch {
    return null;
  }
}
