/** Static checks of a script before it runs. They keep an agent on its path; the user's consent is the real guard. */

const ALLOWED_MODULES = new Set(
  `__future__ abc array base64 bisect calendar cmath collections colorsys contextlib copy csv dataclasses datetime decimal difflib enum fractions
  functools glob gzip hashlib heapq html io itertools json locale math numbers operator pathlib pprint random re secrets statistics
  string struct sys textwrap time typing unicodedata uuid warnings zipfile zoneinfo
  PIL dateutil matplotlib numpy openpyxl pandas plotly pytz scipy seaborn sklearn statsmodels xlrd xlsxwriter`.split(
    /\s+/,
  ),
);

const REFUSED_BUILTINS = new Set(['__import__', 'exec', 'eval', 'compile', 'execfile']);

const REFUSED_MODULES = new Set(
  `asyncio builtins code codeop ctypes ftplib http importlib inspect multiprocessing os pickle pty runpy shutil signal
  smtplib socket socketserver ssl subprocess telnetlib threading urllib webbrowser`.split(/\s+/),
);

const NAME = '[A-Za-z_][A-Za-z0-9_]*';
const DOTTED = `${NAME}(?:\\s*\\.\\s*${NAME})*`;
const STATEMENT = '(?:^|;)[^\\S\\n]*';
const MODULE_LIST = `${DOTTED}(?:\\s+as\\s+${NAME})?`;
const IMPORT = new RegExp(`${STATEMENT}import\\s+(${MODULE_LIST}(?:\\s*,\\s*${MODULE_LIST})*)`, 'gm');
const FROM_IMPORT = new RegExp(`${STATEMENT}from\\s+(${DOTTED})\\s+import\\b`, 'gm');
const CALL = /(?:^|[^.\w])(__import__|execfile|exec|eval|compile)\s*\(/gm;

/** The imported top-level modules that are not on the library allow-list. */
export function validateImports(script: string): string[] {
  const { plain, from } = importedModules(script);
  return [...new Set([...plain, ...from])].filter((name) => !ALLOWED_MODULES.has(name));
}

/** The message of the script's first violation, or nothing. */
export function validateSandboxSafety(script: string): string | undefined {
  for (const [, name = ''] of script.matchAll(CALL)) {
    if (REFUSED_BUILTINS.has(name)) return `禁止使用 ${name}()，请通过标准 import 语句导入模块`;
  }
  const { plain, from } = importedModules(script);
  const refused = [...plain, ...from].find((name) => REFUSED_MODULES.has(name));
  return refused && `禁止导入模块 ${refused}`;
}

function importedModules(script: string): { plain: string[]; from: string[] } {
  const joined = script.replace(/\\\r?\n/g, ' ');
  const first = (dotted: string) => /^\w+/.exec(dotted.trim())?.[0] ?? '';
  return {
    plain: [...joined.matchAll(IMPORT)].flatMap(([, list = '']) => list.split(',').map(first)),
    from: [...joined.matchAll(FROM_IMPORT)].map(([, dotted = '']) => first(dotted)),
  };
}

const DEBUGGER_NOISE = /debugpy|pydevd|debugger warning|frozen modules|-xfrozen_modules/i;

export function filterDebuggerNoise(text: string): string {
  return text
    .split(/\r?\n/)
    .filter((line) => !DEBUGGER_NOISE.test(line))
    .join('\n')
    .trim();
}
