/** The languages of the code editor. Each grammar loads when it is first used. */
import type { Extension } from '@codemirror/state';
import { prettyJson } from './formatJson';
import { formatInWorker, LARGE_TEXT } from './workerPool';

export interface CodeLanguage {
  id: string;
  extensions: string[];
  aliases: string[];
  mimeTypes: string[];
  load(): Promise<Extension>;
  /** Fails for a text that it can't read. A large one takes a while, beside the page. */
  format?(text: string, tabSize: number): string | Promise<string>;
}

const languages = new Map<string, CodeLanguage>();

export function registerLanguage(language: CodeLanguage): void {
  languages.set(language.id, language);
}

/** Finds a language by its id, an alias, a file extension (".json") or a MIME type. */
export function findLanguage(name: string): CodeLanguage | undefined {
  const wanted = name.toLowerCase();
  const isNamed = ({ aliases, extensions, mimeTypes }: CodeLanguage) =>
    [...aliases, ...extensions, ...mimeTypes].some((one) => one.toLowerCase() === wanted);
  return languages.get(wanted) ?? [...languages.values()].find(isNamed);
}

const REGISTERED = Symbol.for('yqt.jsonLanguage');
const page = globalThis as { [REGISTERED]?: boolean };

/** May be called by whoever needs JSON; only the first call on a page does anything. */
export function registerJsonLanguage(): void {
  if (page[REGISTERED]) return;
  registerLanguage({
    id: 'json',
    extensions: ['.json', '.bowerrc', '.jshintrc', '.jscsrc', '.eslintrc', '.babelrc'],
    aliases: ['JSON', 'json'],
    mimeTypes: ['application/json'],
    load: async () => (await import('./grammars/json')).jsonGrammar,
    format(text, tabSize) {
      const indent = Math.max(1, tabSize || 2);
      return text.length > LARGE_TEXT && indent === 2 ? formatInWorker(text) : prettyJson(text, indent);
    },
  });
  page[REGISTERED] = true;
}

registerLanguage({
  id: 'css',
  extensions: ['.css'],
  aliases: ['CSS'],
  mimeTypes: ['text/css'],
  load: async () => (await import('./grammars/css')).cssGrammar,
});
registerLanguage({
  id: 'html',
  extensions: ['.html', '.htm', '.vue'],
  aliases: ['HTML'],
  mimeTypes: ['text/html'],
  load: async () => (await import('./grammars/markup')).markupGrammar,
});
registerLanguage({
  id: 'xml',
  extensions: ['.xml', '.svg', '.xsd'],
  aliases: ['XML'],
  mimeTypes: ['text/xml', 'application/xml'],
  load: async () => (await import('./grammars/markup')).markupGrammar,
});
registerLanguage({
  id: 'python',
  extensions: ['.py'],
  aliases: ['Python', 'py'],
  mimeTypes: ['text/x-python'],
  load: async () => (await import('./grammars/python')).pythonGrammar,
});
registerLanguage({
  id: 'sql',
  extensions: ['.sql'],
  aliases: ['SQL'],
  mimeTypes: ['application/sql'],
  load: async () => (await import('@codemirror/lang-sql')).sql(),
});
registerLanguage({
  id: 'javascript',
  extensions: ['.js', '.mjs', '.ts', '.tsx'],
  aliases: ['JavaScript', 'js', 'TypeScript', 'ts'],
  mimeTypes: ['text/javascript'],
  load: async () => (await import('@codemirror/lang-javascript')).javascript({ typescript: true, jsx: true }),
});
registerJsonLanguage();
